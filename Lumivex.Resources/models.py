"""Meshes, a plot symbol and a laser figure, and the parts from which actors are put together."""
import struct

import numpy as np

from shapes import blend, carve, chain, ellipsoid, mesh, mirrored, rod


def recipes(here):
    for part in PARTS:
        entry = f"Models/{part}.v9r"
        yield [entry], [here / "shapes.py"], write, entry, body, part
    for name, function in (("Sphere", sphere), ("SimpleSphereIco", icosphere),
                           ("PowerBolt", power_bolt), ("LaserTestCard", laser_test_card)):
        entry = f"Models/{name}.obj"
        yield [entry], [], write, entry, function


def write(folder, entry, function, *arguments):
    (folder / entry).parent.mkdir()
    (folder / entry).write_bytes(function(*arguments))


# --- Wavefront files ----------------------------------------------------------------------------

def text(lines):
    return "".join(line + "\n" for line in lines).encode()


def sphere():
    """Radius 1, poles on the y axis."""
    around, rings = 32, 16
    points = [(0, 1, 0)]
    for ring in range(1, rings):
        polar = np.pi * ring / rings
        for step in range(around):
            turn = 2 * np.pi * step / around
            points.append((np.sin(polar) * np.sin(turn), np.cos(polar),
                           np.sin(polar) * np.cos(turn)))
    points.append((0, -1, 0))

    def at(ring, step):
        return 0 if ring == 0 else len(points) - 1 if ring == rings else \
            1 + (ring - 1) * around + step % around

    corners = []
    for ring in range(rings):
        for step in range(around):
            a, b = at(ring, step), at(ring + 1, step)
            c, d = at(ring + 1, step + 1), at(ring, step + 1)
            corners += [f for f in ((a, b, c), (a, c, d)) if len(set(f)) == 3]
    return ball(points, corners)


def icosphere():
    """The 20 faces of an icosahedron, each split into four."""
    golden = (1 + 5 ** 0.5) / 2
    points = [p for s in (-1, 1) for t in (-golden, golden)
              for p in ((0, s, t), (s, t, 0), (t, 0, s))]
    points = [np.array(p) / np.linalg.norm(p) for p in points]
    edge = min(np.linalg.norm(points[0] - p) for p in points[1:]) * 1.01
    corners = []
    for a in range(12):
        for b in range(a + 1, 12):
            for c in range(b + 1, 12):
                sides = [points[b] - points[a], points[c] - points[b], points[a] - points[c]]
                if all(np.linalg.norm(side) < edge for side in sides):
                    outward = np.cross(sides[0], sides[1]) @ points[a] > 0
                    corners.append((a, b, c) if outward else (a, c, b))
    middles = {}

    def middle(a, b):
        key = (min(a, b), max(a, b))
        if key not in middles:
            middles[key] = len(points)
            points.append((points[a] + points[b]) / np.linalg.norm(points[a] + points[b]))
        return middles[key]

    split = []
    for a, b, c in corners:
        ab, bc, ca = middle(a, b), middle(b, c), middle(c, a)
        split += [(a, ab, ca), (ab, b, bc), (ca, bc, c), (ab, bc, ca)]
    return ball(points, split)


def ball(points, corners):
    lines = [f"v {x:.6f} {y:.6f} {z:.6f}\nvn {x:.6f} {y:.6f} {z:.6f}" for x, y, z in points]
    lines += ["f " + " ".join(f"{corner + 1}//{corner + 1}" for corner in face) for face in corners]
    return text(lines)


def power_bolt():
    """A lightning bolt of 16 cm on the drawing, x to the right and z up, filled and outlined."""
    points = [(0.10, 0.5), (-0.28, -0.05), (-0.03, -0.05),
              (-0.10, -0.5), (0.28, 0.08), (0.03, 0.08)]
    lines = [f"v {0.16 * x:.4f} 0 {0.16 * z:.4f}" for x, z in points]
    return text(lines + ["f 1 2 3 6", "f 3 4 5 6", "l 1 2 3 4 5 6 1"])


def laser_test_card():
    """The full field, a circle, and a cross whose arrows point right and up.

    A laser draws x to the right and -z up, both from 0 to 1.
    """
    turn = np.linspace(0, 2 * np.pi, 49)
    strokes = [
        [(0, 0), (0.5, 0), (1, 0), (1, 0.5), (1, 1), (0.5, 1), (0, 1), (0, 0.5), (0, 0)],
        [(0.5 + 0.4 * np.sin(t), 0.5 + 0.4 * np.cos(t)) for t in turn],
        [(0.5, 0.1), (0.5, 0.5), (0.5, 0.9)],
        [(0.46, 0.82), (0.5, 0.9), (0.54, 0.82)],
        [(0.1, 0.5), (0.5, 0.5), (0.9, 0.5)],
        [(0.82, 0.54), (0.9, 0.5), (0.82, 0.46)],
    ]
    lines, count = [], 0
    for stroke in strokes:
        lines += [f"v {x:.5f} 0 {-y:.5f}" for x, y in stroke]
        lines.append("l " + " ".join(str(count + k + 1) for k in range(len(stroke))))
        count += len(stroke)
    return text(lines)


# --- Parts of actors ------------------------------------------------------------------------------
#
# All in metres for a figure of 1.75 m that looks along z, its right side at negative x.
# Origins: the head's lies at the chin, 1.53 m above the floor; a hand's at the wrist, the arm
# hanging, thumb forward; a foot's 13.5 cm above the sole of a plain shoe.

def skull(p):
    """The head without ears, nose and eyes: hair, beard and lips lie on it."""
    q = mirrored(p)
    head = ellipsoid(p, (0, 0.138, -0.010), (0.076, 0.083, 0.096))
    head = blend(head, ellipsoid(p, (0, 0.070, 0.022), (0.058, 0.072, 0.064)), 0.035)
    head = blend(head, rod(q, (0.012, 0.010, 0.064), (0.049, 0.047, 0.005), 0.013, 0.012), 0.035)
    head = blend(head, rod(q, (0, 0.130, 0.077), (0.034, 0.128, 0.063), 0.009), 0.016)
    head = blend(head, ellipsoid(q, (0.041, 0.083, 0.050), (0.018, 0.016, 0.018)), 0.028)
    return carve(head, ellipsoid(q, (0.030, 0.107, 0.094), (0.019, 0.012, 0.018)), 0.010)


def face(p):
    q = mirrored(p)
    head = blend(skull(p), rod(p, (0, 0.118, 0.080), (0, 0.084, 0.100), 0.007, 0.0105), 0.010)
    head = blend(head, ellipsoid(q, (0.012, 0.079, 0.090), (0.007, 0.006, 0.009)), 0.006)
    ear = ellipsoid(q, (0.078, 0.098, -0.012), (0.009, 0.031, 0.019))
    ear = carve(ear, ellipsoid(q, (0.089, 0.100, -0.008), (0.009, 0.020, 0.011)), 0.005)
    neck = rod(p, (0, -0.040, -0.020), (0, 0.080, -0.022), 0.058, 0.066)
    return blend(blend(head, ear, 0.008), neck, 0.018)


def eyes():
    """Eyeballs seen from the front. A pupil faces away from the light, and so it stays dark."""
    points, normals, corners = [], [], []
    rings = [(0, True), (24, True), (24, False), (45, False), (70, False), (95, False)]
    around = 12
    for x in (-0.030, 0.030):
        start = len(points)
        for polar, pupil in rings:
            for step in range(around):
                s, t = np.radians(polar), 2 * np.pi * step / around
                direction = np.array([np.sin(s) * np.cos(t), np.sin(s) * np.sin(t), np.cos(s)])
                points.append((x, 0.107, 0.0655) + direction * (0.0150, 0.0108, 0.0135))
                normals.append((0, -0.6, -0.8) if pupil else direction)
        for ring in (0, 2, 3, 4):
            for step in range(around):
                a, b = start + ring * around + step, start + ring * around + (step + 1) % around
                corners.append((a, a + around, b + around))
                if ring > 0:
                    corners.append((a, b + around, b))
    return np.array(points)[corners], np.array(normals)[corners]


def lips(p):
    flat = mirrored(p) * np.array([1, 1, 0])
    upper = rod(flat, (0.004, 0.0510, 0), (0.025, 0.0468, 0), 0.0045, 0.0018)
    lower = rod(flat, (0, 0.0408, 0), (0.024, 0.0458, 0), 0.0058, 0.0015)
    outline = np.minimum(upper, lower)
    height = 0.0045 * np.sqrt(np.clip(-outline / 0.005, 0, 1))
    return np.maximum.reduce([outline, skull(p) - height, 0.04 - p[..., 2]])


def hair_on(p, line, thickness):
    """Hair on the skull above a line, thin where it begins.

    The line gives heights for directions from 0 (the face) to 180 degrees (the nape).
    """
    direction = np.degrees(np.arctan2(np.abs(p[..., 0]), p[..., 2] + 0.015))
    inside = p[..., 1] - np.interp(direction, *np.transpose(line))
    rise = np.clip(inside / 0.022, 0, 1)
    surface = skull(p)
    return np.maximum.reduce([surface - thickness * np.sqrt(rise), -surface - 0.008, -inside])


def short_hair(p):
    strands = 0.0012 * np.sin(260 * p[..., 0] + 40 * p[..., 2])
    return hair_on(p, [(0, 0.172), (25, 0.170), (45, 0.158), (62, 0.138), (72, 0.100), (84, 0.100),
                       (92, 0.130), (112, 0.125), (125, 0.080), (150, 0.052), (180, 0.048)],
                   0.013 + strands)


def long_hair(p):
    x, y, z = np.moveaxis(p, -1, 0)
    strands = 0.0016 * np.sin(230 * x + 25 * y) * np.clip((0.2 - y) * 12, 0, 1)
    crown = hair_on(p, [(0, 0.176), (20, 0.170), (50, 0.135), (70, 0.080), (180, 0.040)],
                    0.014 + strands)
    fall = ellipsoid(p, (0, 0.070, -0.036), (0.104, 0.195, 0.086))
    hollow = ellipsoid(p, (0, 0.060, 0.030), (0.077, 0.190, 0.084))
    ends = -0.098 + 0.006 * np.sin(90 * x) - y
    fall = np.maximum.reduce([fall - strands, -hollow, ends, y - 0.16])
    return blend(crown, fall, 0.012)


def moustache(p):
    flat = mirrored(p) * np.array([1, 1, 0])
    outline = rod(flat, (0.003, 0.0600, 0), (0.030, 0.0480, 0), 0.0065, 0.0035)
    height = 0.0085 * np.sqrt(np.clip(-outline / 0.006, 0, 1))
    return np.maximum.reduce([outline, skull(p) - height, 0.04 - p[..., 2]])


def beard(p):
    x, y, z = np.moveaxis(p, -1, 0)
    direction = np.degrees(np.arctan2(np.abs(x), z + 0.015))
    inside = np.interp(direction, [0, 18, 30, 45, 62, 80],
                       [0.031, 0.033, 0.056, 0.060, 0.072, 0.110]) - y
    inside = np.minimum(inside, (84 - direction) * 0.0015)
    surface = skull(p)
    height = (0.012 + 0.0010 * np.sin(300 * x)) * np.sqrt(np.clip(inside / 0.015, 0, 1))
    hair = np.maximum.reduce([surface - height, -surface - 0.008, -inside, -0.008 - y])
    return blend(hair, ellipsoid(p, (0, 0.004, 0.062), (0.030, 0.024, 0.024)), 0.012)


def hand(p, fingers, thumb):
    """A right hand, its palm towards x."""
    palm = ellipsoid(p, (0.000, -0.062, 0.001), (0.0165, 0.058, 0.045))
    knuckles = rod(p, (0.001, -0.088, 0.030), (0.001, -0.094, -0.028), 0.0135, 0.0115)
    wrist = rod(p, (0.002, -0.008, -0.009), (0.001, -0.040, -0.002), 0.027, 0.023)
    palm = blend(blend(palm, knuckles, 0.012), wrist, 0.025)
    palm = blend(palm, ellipsoid(p, (0.009, -0.050, 0.030), (0.013, 0.030, 0.017)), 0.012)
    for finger in fingers:
        palm = blend(palm, finger, 0.005)
    return blend(palm, thumb, 0.008)


# Each finger: where it starts along z, how far down, and its length.
FINGERS = ((0.0315, -0.090, 0.073), (0.0105, -0.097, 0.081), (-0.0105, -0.094, 0.075),
           (-0.0305, -0.085, 0.059))


def open_hand(p):
    fingers = []
    for z, y, length in FINGERS:
        spread = 0.16 * z
        fingers.append(chain(p, [
            (0.001, y, z), (0.004, y - 0.48 * length, z + 0.5 * spread),
            (0.011, y - 0.76 * length, z + 0.8 * spread), (0.020, y - 0.98 * length, z + spread)],
            [0.0092, 0.0086, 0.0080, 0.0070]))
    thumb = chain(p, [(0.008, -0.032, 0.030), (0.016, -0.066, 0.053), (0.022, -0.094, 0.060)],
                  [0.0130, 0.0105, 0.0085])
    return hand(p, fingers, thumb)


def closed_hand(p):
    """A left hand around a handle that runs along z, such as a microphone."""
    p = p * np.array([-1, 1, 1])
    fingers = []
    for z, y, length in FINGERS:
        bend = np.radians([165, 200, 235, 270, 305, 340, 15])
        reach = 0.0265 + 0.15 * (length - 0.075)
        curl = np.stack([0.030 + reach * np.cos(bend), -0.094 + reach * np.sin(bend),
                         np.linspace(z, 0.88 * z, 7)], 1)
        fingers.append(chain(p, curl, np.linspace(0.011, 0.0092, 7)))
    thumb = chain(p, [(0.010, -0.036, 0.032), (0.030, -0.058, 0.049), (0.054, -0.076, 0.040),
                      (0.062, -0.090, 0.026)], [0.0140, 0.0120, 0.0105, 0.0090])
    return hand(p, fingers, thumb)


FLOOR = -0.135  # below a plain shoe
ANKLE = (0, -0.030, 0)  # the foot turns about it


def outline(p, points, widths):
    """Distance from a sole, seen from above: circles along z, and what lies between them."""
    flat = p * np.array([1, 0, 1])
    parts = [rod(flat, (a[0], 0, a[1]), (b[0], 0, b[1]), *ends)
             for a, b, ends in zip(points, points[1:], zip(widths, widths[1:]))]
    result = parts[0]
    for part in parts[1:]:
        result = blend(result, part, 0.025)
    return result


def plain_outline(p):
    """The right foot's; the big toe is at positive x."""
    return outline(p, [(0.001, -0.042), (-0.005, 0.040), (-0.001, 0.120), (0.007, 0.165)],
                   [0.035, 0.034, 0.047, 0.036])


def rounded(outline, top, width):
    """Walls and a top with a rounded edge between them."""
    return -blend(-outline, -top, width)


def plain_shoe(p):
    z, y = p[..., 2], p[..., 1]
    bottom = FLOOR + np.interp(z, [-0.01, 0.05, 0.14, 0.21], [0.018, 0, 0, 0.008])
    top = FLOOR + np.interp(z, [-0.080, -0.050, 0.030, 0.065, 0.125, 0.165, 0.205],
                            [0.086, 0.094, 0.100, 0.084, 0.058, 0.052, 0.040])
    sides = plain_outline(p) + 0.25 * np.clip(y - FLOOR - 0.04, 0, 1)
    return np.maximum(rounded(sides, y - top, 0.035), bottom - y)


def plain_heel(p):
    z, y = p[..., 2], p[..., 1]
    return np.maximum.reduce([plain_outline(p) - 0.002, FLOOR - y, y - FLOOR - 0.021, z - 0.004])


def trouser_hem(p):
    """Closes the leg at the ankle and falls over the shoe."""
    hem = rod(p, ANKLE, (0, -0.072, 0.002), 0.0535, 0.050)
    return np.maximum(hem, -0.088 - p[..., 1])


def high_heel_foot(p):
    """Ankle and instep in a stocking or boot."""
    foot = rod(p, ANKLE, (0, -0.078, -0.020), 0.050, 0.034)
    foot = blend(foot, rod(p, (0, -0.060, 0.006), (0, -0.130, 0.088), 0.036, 0.026), 0.025)
    return blend(foot, ellipsoid(p, (0.002, -0.150, 0.112), (0.037, 0.017, 0.042)), 0.020)


def high_heel(p):
    """A pump: its sole falls from the heel to the ball, which stands 17.7 cm below the origin."""
    z, y = p[..., 2], p[..., 1]
    floor = -0.177
    sides = outline(p, [(0, -0.040), (0, 0.030), (0.001, 0.105), (0.006, 0.160)],
                    [0.031, 0.026, 0.040, 0.017])
    sole = np.interp(z, [-0.070, -0.035, 0.000, 0.050, 0.085, 0.115, 0.180],
                     [-0.108, -0.110, -0.122, -0.157, -0.174, floor, -0.172])
    rim = np.interp(z, [-0.070, -0.030, 0.010, 0.060, 0.100, 0.125, 0.165, 0.180],
                    [0.058, 0.044, 0.028, 0.026, 0.036, 0.040, 0.030, 0.022])
    shoe = np.maximum(rounded(sides, y - sole - rim, 0.012), sole - y)
    heel = rod(p, (0, -0.112, -0.045), (0, floor + 0.006, -0.052), 0.022, 0.0075)
    return blend(shoe, np.maximum(heel, floor - y), 0.010)


HEAD = (-0.115, -0.125, -0.145), (0.115, 0.245, 0.130)
MOUTH = (-0.040, 0.020, 0.030), (0.040, 0.075, 0.110)
HAND = (-0.080, -0.200, -0.055), (0.080, 0.050, 0.085)
FOOT = (-0.070, -0.185, -0.095), (0.070, 0.035, 0.215)

# Shape, the space around it, the grain in which its surface is found, and its triangles. Drawings
# show most edges, so the parts are about as coarse as the limbs between them.
PARTS = {
    "ActorHeadBase": (face, *HEAD, 0.005, 1000),
    "ActorHeadEyes": None,
    "ActorHeadLips": (lips, *MOUTH, 0.002, 120),
    "ActorHeadHairShort": (short_hair, *HEAD, 0.006, 400),
    "ActorHeadHairLong": (long_hair, *HEAD, 0.006, 500),
    "ActorHeadMoustache": (moustache, *MOUTH, 0.003, 100),
    "ActorHeadBeard": (beard, *HEAD, 0.005, 300),
    "ActorHandOpenRight": (open_hand, *HAND, 0.003, 600),
    "ActorHandClosedLeft": (closed_hand, *HAND, 0.003, 600),
    "ActorShoePlainRight": (plain_shoe, *FOOT, 0.004, 300),
    "ActorShoePlainRightFoot": (trouser_hem, *FOOT, 0.006, 120),
    "ActorShoePlainRightHeel": (plain_heel, *FOOT, 0.004, 80),
    "ActorShoeHighHeelRight": (high_heel, *FOOT, 0.004, 400),
    "ActorShoeHighHeelRightFoot": (high_heel_foot, *FOOT, 0.005, 200),
}


def build(part):
    positions, normals = mesh(*PARTS[part]) if PARTS[part] else eyes()
    if part.startswith("ActorShoe"):
        positions = positions / 1.75  # feet are made for a figure of height 1
    return positions, normals


def body(part):
    positions, normals = build(part)
    triangles = np.zeros(len(positions), np.dtype({
        "names": ["positions", "normals", "edges"], "formats": ["(3,3)<f4", "(3,3)<f4", "u1"],
        "offsets": [0, 36, 116], "itemsize": 124}))  # texture and picture stay 0
    triangles["positions"] = positions
    triangles["normals"] = normals
    triangles["edges"] = 7  # all three are drawn
    return node("BodyResource", b"", node("BodyModel", b"",
                node("VNTMCPolygonCount", struct.pack("<I", len(triangles))),
                node("VNTMCPolygons", triangles.tobytes()),
                node("LineCount", struct.pack("<I", 0))))


def node(name, data, *children):
    return b"".join([name.encode(), b"\0", struct.pack("<I", len(data)), data,
                     struct.pack("<I", len(children)), *children])
