"""Pictures that are computed: brushed metal for trusses, particles, blue noise, clouds in haze."""
import numpy as np
from PIL import Image


TRUSS = "Textures/AluTruss_Metal009_1K_{}.jpg"
LAYERS = ("Color", "Roughness", "Metalness", "NormalGL")
BLUE_NOISE = "Gx/LDR_LLL1_0.png"
HAZE_NOISE = "Gx/HazeNoise.raw"


def recipes(here):
    yield [TRUSS.format(layer) for layer in LAYERS], [], truss_metal
    yield [f"Textures/{name}Particle.png" for name in ("Fire", "Gas", "Water")], [], particles
    yield [BLUE_NOISE], [], blue_noise
    yield [HAZE_NOISE], [], haze_noise


def noise(random, shape, smooth_x, smooth_y):
    """Gaussian noise that tiles, blurred by so many pixels; mean 0, deviation 1."""
    spectrum = np.fft.rfft2(random.standard_normal(shape))
    fy = np.fft.fftfreq(shape[0])[:, None]
    fx = np.fft.rfftfreq(shape[1])[None]
    spectrum *= np.exp(-2 * np.pi ** 2 * ((fx * smooth_x) ** 2 + (fy * smooth_y) ** 2))
    result = np.fft.irfft2(spectrum, shape)
    return (result - result.mean()) / result.std()


def truss_metal(folder):
    """Worn aluminium: fine streaks along y, as tubes are drawn, soft dents, a few scratches."""
    random = np.random.default_rng(1)
    shape = (1024, 1024)
    streaks = noise(random, shape, 0.6, 90) + 0.5 * noise(random, shape, 1.5, 30)
    dents = noise(random, shape, 14, 14) + 0.7 * noise(random, shape, 40, 40)
    wear = noise(random, shape, 24, 18) + 0.6 * noise(random, shape, 6, 5)
    scratches = scratch_map(random, shape)

    height = 0.5 * streaks + 1.2 * dents - 2.5 * scratches
    slope_x = (np.roll(height, -1, 1) - np.roll(height, 1, 1)) / 2
    slope_y = (np.roll(height, 1, 0) - np.roll(height, -1, 0)) / 2  # green points up the picture
    normal = np.dstack([-0.25 * slope_x, -0.25 * slope_y, np.ones(shape)])
    normal /= np.linalg.norm(normal, axis=2, keepdims=True)

    grey = 0.80 + 0.022 * streaks - 0.02 * wear - 0.10 * scratches
    colour = grey[..., None] * np.array([0.985, 0.995, 1.0])
    roughness = 0.42 + 0.05 * wear + 0.03 * streaks + 0.15 * scratches
    metalness = 1 - 0.12 * np.clip(wear - 1.8, 0, 1)

    for layer, values in zip(LAYERS, (colour, roughness, metalness, normal / 2 + 0.5)):
        save(folder / TRUSS.format(layer), values, quality=90)


def scratch_map(random, shape):
    result = np.zeros(shape)
    for _ in range(60):
        length = random.integers(40, 260)
        angle = np.pi / 2 + random.normal(0, 0.5)
        steps = np.arange(length)
        x = (random.integers(shape[1]) + steps * np.cos(angle)).astype(int) % shape[1]
        y = (random.integers(shape[0]) + steps * np.sin(angle)).astype(int) % shape[0]
        depth = random.uniform(0.3, 1) * np.sin(np.pi * steps / length)
        result[y, x] = np.maximum(result[y, x], depth)
    blurred = sum(np.roll(result, shift, (0, 1)) for shift in ((0, 1), (1, 0), (0, -1), (-1, 0)))
    return 0.6 * result + 0.1 * blurred


def particles(folder):
    """Soft puffs of 128 pixels. Their colour is in the picture: the materials only light them."""
    size = 128
    y, x = (np.mgrid[:size, :size] + 0.5) / size * 2 - 1
    distance = np.hypot(x, y)
    fire = [(0.80, 0.16, 0.02), (1.00, 0.36, 0.06), (1.00, 0.50, 0.12), (1.00, 0.62, 0.22)]
    for name, seed, power, ripple, grain, colours in (
            ("Fire", 2, 1.3, 0.70, 6, fire),
            ("Gas", 3, 1.0, 0.45, 12, [(1, 1, 1)]),
            ("Water", 4, 0.6, 0.10, 5, [(0.80, 0.90, 1.00), (1, 1, 1)])):
        wave = noise(np.random.default_rng(seed), (size, size), grain, grain)
        edge = np.clip(1 - distance * (1 + 0.15 * ripple * wave), 0, 1)
        alpha = (edge * edge * (3 - 2 * edge)) ** power * np.clip(1 + ripple * 0.5 * wave, 0, 1.5)
        alpha *= np.clip((1 - distance) * 8, 0, 1)  # clear at the border, whatever the noise
        steps = np.linspace(0, 1, len(colours))
        colour = [np.interp(alpha, steps, channel) for channel in zip(*colours)]
        save(folder / f"Textures/{name}Particle.png", np.dstack([*colour, alpha]), optimize=True)


def blue_noise(folder):
    """Void and cluster: a dither pattern with each grey equally often and no low frequencies."""
    size, sigma = 64, 1.9
    random = np.random.default_rng(5)
    offset = np.minimum(np.arange(size), size - np.arange(size))
    energy_of_one = np.exp(-(offset[:, None] ** 2 + offset[None] ** 2) / (2 * sigma ** 2))

    def energy(points):
        spectrum = np.fft.rfft2(points) * np.fft.rfft2(energy_of_one)
        return np.fft.irfft2(spectrum, points.shape)

    def bump(index):
        return np.roll(energy_of_one, index, (0, 1))

    def tightest(points, field):
        return np.unravel_index(np.argmax(np.where(points, field, -np.inf)), points.shape)

    def emptiest(points, field):
        return np.unravel_index(np.argmin(np.where(points, np.inf, field)), points.shape)

    # Spread a tenth of the points evenly.
    start = np.zeros((size, size), bool)
    start.flat[random.choice(size * size, size * size // 10, replace=False)] = True
    field = energy(start)
    while True:
        cluster = tightest(start, field)
        start[cluster] = False
        field -= bump(cluster)
        void = emptiest(start, field)
        start[void] = True
        field += bump(void)
        if void == cluster:
            break

    # Rank these by taking them away, all others by filling the largest gaps.
    rank = np.zeros((size, size), int)
    points, field = start.copy(), energy(start)
    for value in range(start.sum() - 1, -1, -1):
        cluster = tightest(points, field)
        points[cluster] = False
        field -= bump(cluster)
        rank[cluster] = value
    points, field = start.copy(), energy(start)
    for value in range(start.sum(), size * size):
        void = emptiest(points, field)
        points[void] = True
        field += bump(void)
        rank[void] = value

    grey = (rank * 256 // (size * size)).astype(np.uint8)
    save(folder / BLUE_NOISE, np.dstack([grey / 255] * 3), optimize=True)


def save(target, values, **options):
    target.parent.mkdir(exist_ok=True)
    pixels = (np.clip(values, 0, 1) * 255).round().astype(np.uint8)
    Image.fromarray(pixels).save(target, **options)


def haze_noise(folder):
    """The clouds in haze: a cube of fractal noise about 127 that repeats without seams, one byte a
    voxel. Along each axis the noise one further on fades into that here, so that the ends meet."""
    size = 64
    point = np.moveaxis(np.mgrid[:size, :size, :size], 0, -1) / size
    total = np.zeros((size, size, size))
    for shift in np.ndindex(2, 2, 2):
        weight = np.abs(np.prod(point - shift, axis=-1))
        total += weight * sum(simplex_noise((point + shift) * frequency) / frequency
                              for frequency in (1, 2, 4, 8))
    voxels = ((total / np.abs(total).max() + 1) * 127.5).astype(np.uint8)
    (folder / HAZE_NOISE).parent.mkdir(exist_ok=True)
    (folder / HAZE_NOISE).write_bytes(voxels.tobytes())


def simplex_noise(point):
    """Perlin 2001"""
    skewed = point + point.sum(-1, keepdims=True) / 3
    cell = np.floor(skewed)
    within = skewed - cell
    # The simplex is walked along the axes, the one on which the point lies furthest first.
    xy, xz, yz = (within[..., a] >= within[..., b] for a, b in ((0, 1), (0, 2), (1, 2)))
    ranks = np.stack([xy * 1 + xz, 1 - xy + yz, 2 - xz - yz], -1)
    total = np.zeros(point.shape[:-1])
    for step in range(4):
        corner = cell + (ranks + step > 2)
        offset = point - (corner - corner.sum(-1, keepdims=True) / 6)
        weight = np.maximum(0.5 - (offset * offset).sum(-1), 0) ** 4
        total += weight * (gradients(corner) * offset).sum(-1)
    return total


def gradients(corner):
    """Towards the middle of one of the twelve edges of a cube."""
    x, y, z = np.moveaxis(corner.astype(np.int64).astype(np.uint32), -1, 0)
    value = x * np.uint32(0x8DA6B343) + y * np.uint32(0xD8163841) + z * np.uint32(0xCB1AB31F)
    value = (value ^ value >> 15) * np.uint32(0x2C1B3C6D) >> 16
    a, b = (np.where(value & bit, 1, -1) for bit in (1, 2))
    none = np.zeros_like(a)
    edges = np.stack([np.stack(e, -1) for e in ((a, b, none), (a, none, b), (none, a, b))])
    return np.take_along_axis(edges, ((value >> 2) % 3).astype(int)[None, ..., None], 0)[0]
