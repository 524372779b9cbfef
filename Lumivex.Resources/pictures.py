"""Draws the SVG files of Pictures/ to PNG, at the size that each states.

Icons are one family. Most are stored at four times the size at which they show. Seen at that size,
their lines are two pixels wide with round ends, lie on whole pixels and fill 16 x 16 pixels. They
are white where the program gives them their colour.
"""
import io
import subprocess

import numpy as np
from PIL import Image


def recipes(here):
    for svg in sorted((here / "Pictures").rglob("*.svg")):
        entry = str(svg.relative_to(here / "Pictures").with_suffix(".png"))
        yield [entry], [svg], draw, entry, svg


def draw(folder, entry, svg):
    png = subprocess.run(["rsvg-convert", svg], check=True, stdout=subprocess.PIPE).stdout
    pixels = np.asarray(Image.open(io.BytesIO(png)).convert("RGBA"))
    target = folder / entry
    target.parent.mkdir()
    if pixels[..., 3].min() == 255:
        Image.fromarray(pixels[..., :3]).save(target, optimize=True)
    else:
        Image.fromarray(spread_colour(pixels)).save(target, optimize=True)


def spread_colour(pixels):
    """Gives clear pixels the colour of their neighbours: scaling mixes it into the edges."""
    colour = pixels[..., :3].astype(float)
    known = pixels[..., 3] > 0
    if not known.any():
        return pixels
    while not known.all():
        padded = np.pad(np.where(known[..., None], colour, 0), ((1, 1), (1, 1), (0, 0)))
        weight = np.pad(known.astype(float), 1)
        shifts = [(y, x) for y in range(3) for x in range(3)]
        height, width = known.shape
        total = sum(padded[y:y + height, x:x + width] for y, x in shifts)
        count = sum(weight[y:y + height, x:x + width] for y, x in shifts)
        new = ~known & (count > 0)
        colour[new] = total[new] / count[new][:, None]
        known |= new
    return np.dstack([colour.round().astype(np.uint8), pixels[..., 3]])
