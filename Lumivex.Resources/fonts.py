"""Noto Sans for East Asia, cut to the characters in use: whole faces are three times as large."""
import subprocess

COLLECTION = "/usr/share/fonts/opentype/noto/NotoSansCJK-{}.ttc"

# The face of each region in the collection, and the character set that its computers share.
REGIONS = {
    "JP": (0, "cp932"),
    "KR": (1, "cp949"),
    "SC": (2, "gb2312"),
    "TC": (3, "cp950"),
    "HK": (4, "big5hkscs"),
}
ALSO = "\u544c"  # wanted for Cantonese, absent from its character set


def recipes(here):
    for region, (face, codec) in REGIONS.items():
        for weight in ("Regular", "Bold"):
            entry, collection = f"Fonts/NotoSans{region}-{weight}.otf", COLLECTION.format(weight)
            yield [entry], [collection], cut, entry, collection, face, codec


def cut(folder, entry, collection, face, codec):
    (folder / entry).parent.mkdir()
    subprocess.run(
        ["hb-subset", collection, f"--face-index={face}", "--unicodes-file=/dev/stdin",
         "--layout-features=ccmp,liga,locl,calt,kern,mark,mkmk", "--name-IDs=*", "--no-hinting",
         "-o", folder / entry],
        input=",".join(f"{code:x}" for code in sorted(characters(codec))).encode(), check=True)


def characters(codec):
    found = set(map(ord, ALSO)) | set(range(0x20, 0x7F))
    for first in range(0x81, 0xFF):
        for code in [bytes([first])] + [bytes([first, second]) for second in range(0x40, 0xFF)]:
            try:
                found.update(map(ord, code.decode(codec)))
            except UnicodeDecodeError:
                pass
    return found
