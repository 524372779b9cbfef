"""Solid shapes as distance fields, and light triangle meshes of them.

A field takes points (an array whose last axis is x, y, z) and gives the distance to the surface,
negative inside. Fields are added, cut and blended as plain arithmetic.
"""
import heapq

import numpy as np


def mirrored(p):
    """Folds the left side onto the right one."""
    return np.concatenate([np.abs(p[..., :1]), p[..., 1:]], -1)


def ellipsoid(p, centre, radii):
    q = (p - np.array(centre)) / np.array(radii)
    length = np.linalg.norm(q, axis=-1)
    return length * (length - 1) / np.maximum(np.linalg.norm(q / np.array(radii), axis=-1), 1e-9)


def rod(p, start, end, start_radius, end_radius=None):
    """A round rod with round ends, tapered when two radii are given."""
    start, along = np.array(start), np.subtract(end, start)
    t = np.clip((p - start) @ along / (along @ along), 0, 1)
    radius = start_radius if end_radius is None else start_radius + t * (end_radius - start_radius)
    return np.linalg.norm(p - start - t[..., None] * along, axis=-1) - radius


def chain(p, points, radii):
    """Rods from point to point."""
    return np.minimum.reduce([rod(p, *ends, *ends_radii) for ends, ends_radii in
                              zip(zip(points, points[1:]), zip(radii, radii[1:]))])


def blend(a, b, width):
    """Union with a fillet."""
    h = np.clip(0.5 + 0.5 * (b - a) / width, 0, 1)
    return b + (a - b) * h - width * h * (1 - h)


def carve(a, b, width):
    """Takes b out of a, with a rounded rim."""
    return -blend(-a, b, width)


def gradient(field, points, step=4e-4):
    result = np.empty_like(points)
    for axis in range(3):
        offset = np.zeros(3)
        offset[axis] = step
        result[:, axis] = field(points + offset) - field(points - offset)
    return result / (2 * step)


def mesh(field, low, high, cell, triangles):
    """A field's surface: positions and normals by triangle and corner, seen counter-clockwise."""
    points, corners = extract(field, np.array(low), np.array(high), cell)
    points, corners = simplify(points, corners, triangles)
    for _ in range(3):  # back onto the surface
        slope = gradient(field, points)
        steepness = np.maximum((slope ** 2).sum(1), 0.25)
        points = points - np.clip(field(points) / steepness, -cell, cell)[:, None] * slope

    smooth = normalised(gradient(field, points))[corners]
    positions = points[corners]
    a, b, c = np.moveaxis(positions, 1, 0)
    flat = normalised(np.cross(b - a, c - a))
    creased = np.einsum("tcx,tx->tc", smooth, flat) < 0.5
    return positions, np.where(creased[..., None], flat[:, None], smooth)


def normalised(vectors):
    return vectors / np.maximum(np.linalg.norm(vectors, axis=-1, keepdims=True), 1e-12)


def extract(field, low, high, cell):
    """Surface nets: one point in each grid cell that the surface crosses."""
    counts = np.ceil((high - low) / cell).astype(int) + 1
    grid = np.stack(np.meshgrid(*[low[a] + cell * np.arange(counts[a]) for a in range(3)],
                                indexing="ij"), -1)
    value = field(grid)
    total = np.zeros((*(counts - 1), 3))
    crossings = np.zeros(counts - 1)
    edges = []
    for axis in range(3):
        here = [slice(None)] * 3
        there = [slice(None)] * 3
        here[axis], there[axis] = slice(None, -1), slice(1, None)
        a, b = value[tuple(here)], value[tuple(there)]
        crossed = (a < 0) != (b < 0)
        with np.errstate(divide="ignore", invalid="ignore"):
            part = np.where(crossed, a / (a - b), 0)
        position = grid[tuple(here)].copy()
        position[..., axis] += cell * part
        others = [other for other in range(3) if other != axis]
        for shift in ((0, 0), (0, 1), (1, 0), (1, 1)):
            take = [slice(None)] * 3
            for other, s in zip(others, shift):
                take[other] = slice(s, counts[other] - 1 + s)
            total += np.where(crossed[tuple(take)][..., None], position[tuple(take)], 0)
            crossings += crossed[tuple(take)]
        edges.append((axis, others, np.argwhere(crossed), a[crossed] < 0))

    used = crossings > 0
    number = np.full(used.shape, -1)
    number[used] = np.arange(used.sum())
    corners = []
    for axis, (one, two), found, inside in edges:
        inner = (found[:, one] > 0) & (found[:, two] > 0)
        found, inside = found[inner], inside[inner]
        around = []
        for back_one, back_two in ((1, 1), (0, 1), (0, 0), (1, 0)):
            at = found.copy()
            at[:, one] -= back_one
            at[:, two] -= back_two
            around.append(number[tuple(at.T)])
        a, b, c, d = around
        flip = inside == (axis == 1)
        a, c = np.where(flip, c, a), np.where(flip, a, c)
        corners += [np.stack([a, b, c], 1), np.stack([a, c, d], 1)]
    return total[used] / crossings[used][:, None], np.concatenate(corners)


def simplify(points, corners, wanted):
    """Joins the ends of edges, those first that change the surface least."""
    a, b, c = (points[corners[:, k]] for k in range(3))
    cross = np.cross(b - a, c - a)
    length = np.linalg.norm(cross, axis=1)
    normal = normalised(cross)
    plane = np.concatenate([normal, -(normal * a).sum(1)[:, None]], 1)
    squares = plane[:, :, None] * plane[:, None] * length[:, None, None]
    quadric = np.zeros((len(points), 4, 4))
    for k in range(3):
        np.add.at(quadric, corners[:, k], squares)

    at = [tuple(p) for p in points.tolist()]
    error_of = [tuple(q[i, j] for i in range(4) for j in range(i, 4)) for q in quadric]
    faces = [list(face) for face in corners.tolist()]
    using = [set() for _ in at]
    for index, face in enumerate(faces):
        for corner in face:
            using[corner].add(index)

    def error(q, p):
        x, y, z = p
        return (q[0] * x * x + 2 * (q[1] * x * y + q[2] * x * z + q[3] * x) + q[4] * y * y
                + 2 * (q[5] * y * z + q[6] * y) + q[7] * z * z + 2 * q[8] * z + q[9])

    def candidate(i, j):
        q = tuple(map(sum, zip(error_of[i], error_of[j])))
        middle = tuple((s + t) / 2 for s, t in zip(at[i], at[j]))
        span = sum((s - t) ** 2 for s, t in zip(at[i], at[j]))
        cost, place = min((error(q, p), p) for p in (middle, at[i], at[j]))
        return cost + 1e-5 * span * span, i, j, place, version[i] + version[j]

    def turns_over(index, moved, place):
        p = [at[corner] for corner in faces[index]]
        before = cross3(p)
        after = cross3([place if corner in moved else point
                        for corner, point in zip(faces[index], p)])
        dot = sum(s * t for s, t in zip(before, after))
        return dot <= 0.2 * (sum(s * s for s in before) * sum(t * t for t in after)) ** 0.5

    version = [0] * len(at)
    queue = [candidate(i, j) for i, j in {tuple(sorted((f[k], f[k - 1]))) for f in faces
                                          for k in range(3)}]
    heapq.heapify(queue)
    remaining = len(faces)
    while remaining > wanted and queue:
        _, i, j, place, seen = heapq.heappop(queue)
        if not using[i] or not using[j] or seen != version[i] + version[j]:
            continue
        shared = using[i] & using[j]
        neighbours_i = {corner for f in using[i] for corner in faces[f]}
        neighbours_j = {corner for f in using[j] for corner in faces[f]}
        if len(neighbours_i & neighbours_j) != 4 or len(shared) != 2:
            continue  # would pinch the surface
        if any(turns_over(f, (i, j), place) for f in (using[i] | using[j]) - shared):
            continue
        at[i] = place
        error_of[i] = tuple(map(sum, zip(error_of[i], error_of[j])))
        for f in shared:
            for corner in faces[f]:
                using[corner].discard(f)
            faces[f] = None
        for f in using[j]:
            faces[f][faces[f].index(j)] = i
        using[i] |= using[j]
        using[j] = set()
        remaining -= 2
        version[i] += 1
        around = {corner for f in using[i] for corner in faces[f]} - {i}
        for k in around:
            heapq.heappush(queue, candidate(i, k))

    kept = [i for i, uses in enumerate(using) if uses]
    number = {old: new for new, old in enumerate(kept)}
    return (np.array([at[i] for i in kept]),
            np.array([[number[corner] for corner in face] for face in faces if face]))


def cross3(p):
    (ax, ay, az), (bx, by, bz), (cx, cy, cz) = p
    ux, uy, uz, vx, vy, vz = bx - ax, by - ay, bz - az, cx - ax, cy - ay, cz - az
    return uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx
