"""Draws the pictures that res_cfg/icons.cfg names `drawn`. `scroll-red-sword` is a shape, its colours, and a sign on
it; a number is a companion, whose portrait is shown; `in-wine` are the colours of that costume in host/looks.json."""

import json
import math
import re
import sys

from pen import INK, PICTURES, SETTING, Pen, dark, rgb
from signs import CREAM
from things import Things

TABLE = SETTING / "res_cfg/icons.cfg"
FOLDER = PICTURES / "icon"
SIZES = {"pouch": 128, "riddle": 128, "skill": 100, "final": 100}  # the first two are shown at 0.6

COLORS = {
    "iron": "98A4B8", "stone": "B0A898", "brown": "A46C3C", "tan": "D8AC78", "brass": "D8A44C",
    "gold": "F8C440", "bronze": "CC8450", "silver": "D8E0EC", "mithril": "6CD4D8", "red": "E44C44",
    "ember": "F4803C", "pink": "F494BC", "violet": "A468E8", "navy": "4458B0", "blue": "4890E8",
    "sky": "84C8F8", "ice": "C4ECFC", "teal": "34B0A4", "green": "60BC54", "lime": "B4D848",
    "plum": "7C50B8", "orchid": "D060C0", "dusk": "544078", "moss": "6C9480",
    "ivory": "F4ECD8", "white": "FAFAFF", "black": "50546C",
}

# On these the sign is the middle; else it stands in a corner that no count, level or star covers.
MIDDLE = {
    "hex": (0, 0, 1.7), "riddle": (0, 0, 2.0), "core": (0, 0, 1.35), "orbit": (0, 0, 1.3),
    "mail": (0, -2, 1.35), "ward": (0, -2, 1.5), "token": (0, 0, 1.7), "skill": (0, 0, 2.0),
    "final": (0, 0, 1.8),
    "laurel": (0, -2, 1.45), "medal": (0, 8, 1.15), "scroll": (0, 0, 1.35), "keg": (0, 1, 1.2),
    "prism": (0, 0, 0.9),
    "essence": (0, 12, 1.0), "machine": (0, 0, 1.15), "rosette": (0, -6, 0.9), "crate": (0, 5, 1.2),
}
PAPER = {"scroll"}

COSTUMES = {row["like"].removeprefix("dress/"): (row["color"], row["trim"])
            for row in json.loads((SETTING / "host/looks.json").read_text())["models"]
            if row["like"].startswith("dress/") and {"color", "trim"} <= row.keys()}


def words_of(look):
    """The shape, the costume whose colours it has, if any, and its other words."""
    words, _, costume = look.partition("-in-")
    shape, *others = words.split("-")
    return shape, costume, others


def draw(look):
    shape, costume, words = words_of(look)
    icon = Things(SIZES.get(shape, 80))
    icon.number = next((word for word in words if word.isdigit()), None)
    named = [COLORS[word] for word in words if word in COLORS]
    first, second, *_ = COSTUMES.get(costume) or named + [COLORS["gold"]] * 2
    getattr(icon, "draw_" + shape)(first, second)
    for sign in (word for word in words if word not in COLORS and not word.isdigit()):
        if shape in PAPER:
            icon.sign(sign, *MIDDLE[shape], dark(first))
        elif shape in MIDDLE:
            x, y, scale = MIDDLE[shape]
            icon.sign(sign, x, y + 2, scale, dark(first, 0.6))  # its shadow
            icon.sign(sign, x, y, scale)
        else:
            icon.oval(CREAM, -25, 25, 13, cut=False)
            icon.oval(dark(first, 0.55), -25, 25, 11.4, cut=False)
            icon.sign(sign, -25, 25, 0.78)
    return outlined(icon)


def outlined(icon):
    """With an edge of ink, so that it stands out on a frame of any colour."""
    whole = Pen(*icon.size)
    whole.c.set_source_rgb(*rgb(INK))
    far = icon.size[0] / 45
    for turn in range(0, 360, 30):
        whole.c.mask_surface(icon.surface, far * math.cos(math.radians(turn)), far * math.sin(math.radians(turn)))
    whole.c.set_source_surface(icon.surface)
    whole.c.paint()
    return whole


def mistakes(look):
    shape, costume, words = words_of(look)
    if not hasattr(Things, "draw_" + shape):
        yield f"no shape is called {shape}"
    if costume and costume not in COSTUMES:
        yield f"no costume with a color and a trim is called {costume}"
    for word in words:
        if word.isdigit():
            if not (PICTURES / f"portrait/{word}.png").exists():
                yield f"{word} has no portrait"
        elif word not in COLORS and not hasattr(Things, "sign_" + word):
            yield f"no colour or sign is called {word}"


def main():
    looks, wrong = {}, []
    for number, line in enumerate(TABLE.read_text().splitlines(), 1):
        for look in re.findall(r'drawn\("([^"]+)"\)', line):
            here = f"{TABLE.name}:{number}: "
            wrong += [here + mistake for mistake in mistakes(look)]
            if look in looks:
                wrong.append(f"{here}{look} is also what line {looks[look]} looks like")
            looks[look] = number
    if wrong:
        sys.exit("\n".join(wrong))
    for old in FOLDER.glob("*.png"):
        if old.stem not in looks and not any(mistakes(old.stem)):  # else it is of another hand
            old.unlink()
    for look in looks:
        draw(look).save(FOLDER / f"{look}.png")


main()
