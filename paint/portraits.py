"""Draws the faces of the companions, and the pictures of those who come the next day. Hair, eyes and dress have the
colours of their dolls in host/looks.json."""

import json
import math
import sys

import cairo

from pen import PICTURES, SETTING, Pen, light, mix, rgb

SIZE = 96
LOOKS = {row["like"]: row for row in json.loads((SETTING / "host/looks.json").read_text())["models"]}

# By companion: the doll, the ground behind, how the hair falls behind and over the forehead, and what else one knows
# them by.
FACES = {
    35001: ("heroine", "5FB4C8", "blown", "swept", ["earring"]),
    35002: ("1003", "24584C", "short", "swept", ["goggles", "feather"]),
    35003: ("1004", "3C6CA8", "long", "parted", ["hat"]),
    35004: ("1007", "5C1C3C", "long", "swept", ["rose", "scar"]),
    35005: ("1009", "E8AC38", "long", "swept", ["flower"]),
    35006: ("1006", "A8B0E8", "short", "spiky", ["mask", "tufts"]),
    35007: ("1010", "E0BC8C", "none", "cropped", ["beard", "broad", "brows"]),
    35008: ("1005", "C89058", "braid", "swept", ["armour", "band"]),
    35009: ("1018", "F4E8A8", "wild", "spiky", ["bolt"]),
    35010: ("hero", "A8D0F4", "tail", "parted", ["ribbon"]),
    35011: ("1014", "A8D890", "buns", "straight", ["freckles", "crystal"]),
    35012: ("1012", "7C6CB8", "long", "parted", ["knot", "man"]),
    35016: ("1013", "6C1C14", "flame", "spiky", ["man", "brows"]),
    35019: ("1019", "5C58B0", "long", "parted", ["crown"]),
    35021: ("1021", "D8B8F0", "long", "straight", ["hat", "dragon"]),
    35022: ("1022", "8C78A8", "none", "swept", ["hood", "man"]),
    35023: ("1024", "A8C4CC", "long", "straight", ["knot"]),
}

# Whom the reward of the next day brings.
COMERS = {35006: ("promotion_owl", "夜枭", "夜里的双刀，比风还轻", "她"),
          35007: ("promotion_fist", "石拳", "一双铁拳，替同伴挡在前面", "他")}


def dark(color, share=0.3):
    """Deeper than elsewhere, since a face is small."""
    return mix(color, "140D24", share)


class Face(Pen):
    """Drawn from back to front, symmetric about x = 0; the face has its middle at 0, 0."""

    def __init__(self, doll, ground, back, front, marks, scale=1):
        super().__init__(int(SIZE * scale), int(SIZE * scale))
        look = LOOKS["character/" + doll]
        self.dress, self.hair, self.eyes = (rgb(look[part]) for part in ("color", "hair", "eyes"))
        self.skin, self.marks = rgb("F6D6B8"), marks
        self.c.set_line_join(cairo.LINE_JOIN_MITER)
        self.c.scale(scale, scale)
        self.c.arc(SIZE / 2, SIZE / 2, SIZE / 2 - 0.5, 0, 2 * math.pi)
        self.c.clip()
        self.blend(SIZE, (0, light(ground, 0.25)), (1, dark(ground, 0.35)))
        self.c.translate(SIZE / 2, 49)
        if "broad" in marks:
            self.c.scale(1.06, 1.02)
        getattr(self, "back_" + back)()
        self.bust()
        self.head()
        getattr(self, "front_" + front)()
        for mark in marks:
            getattr(self, "mark_" + mark, lambda: None)()

    # The body

    def bust(self):
        wide = 39 if {"broad", "armour"} & set(self.marks) else 31 if "man" in self.marks else 28
        self.shape(dark(self.skin, 0.18), (-6.5, 12), (6.5, 12), (6.5, 22), (0, 31), (-6.5, 22))
        self.shape(self.dress, (-7, 20), (-wide + 8, 23, -wide, 28, -wide - 3, 52), (wide + 3, 52),
                   (wide, 28, wide - 8, 23, 7, 20), (0, 32))
        accent = self.hair if sum(self.hair) < 2.4 or sum(self.dress) > 2.4 else dark(self.dress)
        self.shape(mix(accent, self.dress, 0.15), (-7, 20), (0, 32), (7, 20), (11, 21.5), (0, 39), (-11, 21.5))

    def head(self):
        self.twice(lambda: self.oval(dark(self.skin, 0.12), 15.6, 2, 2.6, 4))
        jaw = 12.5 if "broad" in self.marks else 10 if "man" in self.marks else 8.5
        self.shape(self.skin, (0, -19), (11, -19, 16.5, -11, 16, 0), (15.6, 9, jaw, 14, 0, 19),
                   (-jaw, 14, -15.6, 9, -16, 0), (-16.5, -11, -11, -19, 0, -19))
        self.twice(self.eye)
        if not {"man", "broad"} & set(self.marks):
            self.twice(lambda: self.oval("F08878", 10, 8, 3.2, 1.8, alpha=0.35))
        self.line(dark(self.skin, 0.3), 0.8, (0, 5.5), (1, 7.6), (-0.6, 7.8))
        self.line("A84438", 1.4, (-3.2, 11.6), (-1.5, 13.2, 1.5, 13.2, 3.2, 11.6))

    def eye(self):
        tall = 2.9 if {"man", "broad"} & set(self.marks) else 3.8
        self.oval("FFFFFF", 7, 2.4, 3.1, tall)
        self.oval(self.eyes, 6.8, 2.8, 2.3, tall - 0.4)
        self.oval(dark(self.eyes, 0.8), 6.8, 3, 1.1, tall / 2)
        self.oval("FFFFFF", 7.6, 1.2, 0.9)
        self.line("2C1C24", 1.5, (3.4, 0.6), (5, -2.2, 9, -2.4, 11, 0.4))
        heavy = "brows" in self.marks
        self.line(dark(self.hair, 0.45), 2.4 if heavy else 1.3,
                  (3.2, -4.2 + heavy), (6, -6.4, 9, -6.2, 11.4, -4.6 - heavy))

    # Hair behind the head

    def scalp(self):
        self.oval(dark(self.hair, 0.12), 0, -4, 19.5, 20)

    def back_none(self):
        pass

    def back_short(self):
        self.scalp()
        self.shape(dark(self.hair, 0.25), (-19.5, -4), (-22, 8, -20, 14, -15, 18), (15, 18),
                   (20, 14, 22, 8, 19.5, -4))

    def back_long(self):
        self.scalp()
        self.shape(dark(self.hair, 0.25), (-19.5, -4), (-23, 14, -20, 28, -24, 42), (24, 42),
                   (20, 28, 23, 14, 19.5, -4))

    def back_tail(self):
        self.scalp()
        self.shape(dark(self.hair, 0.15), (6, -20), (24, -30, 36, -14, 30, 8), (28, 20, 33, 26, 30, 34),
                   (20, 26, 22, 10, 18, -4))

    def back_blown(self):
        self.scalp()
        self.shape(dark(self.hair, 0.15), (2, -22), (22, -32, 34, -24, 46, -26), (40, -18, 40, -12, 48, -6),
                   (38, -6, 36, 0, 42, 10), (32, 6, 24, 8, 17, 10))

    def back_braid(self):
        self.scalp()
        for i in range(5):
            self.oval(dark(self.hair, 0.1 + 0.12 * (i % 2)), 18 + 0.5 * i, 10 + 6.5 * i, 5 - 0.4 * i, 4.6)

    def back_buns(self):
        self.scalp()
        self.twice(lambda: (self.oval(self.hair, 17, -19, 8.5, 8),
                            self.ring(dark(self.hair, 0.3), 1.2, 17, -19, 4.5, 4)))

    def back_wild(self):
        self.spikes([(-30, 10), (-31, -8), (-24, -22), (-12, -33), (3, -37), (16, -32), (27, -21), (32, -6),
                     (29, 11)], 13)

    def back_flame(self):
        self.spikes([(-25, 12), (-27, -8), (-22, -26), (-9, -33), (4, -47), (15, -33), (25, -24), (27, -6),
                     (25, 13)], 12)
        self.hair = mix(self.hair, "FF8830", 0.25)

    def spikes(self, tips, root):
        for x, y in tips:
            length = math.hypot(x, y + 4)
            ax, ay = -(y + 4) / length * root, x / length * root
            self.shape(dark(self.hair, 0.12), (ax, -4 + ay), (x, y), (-ax, -4 - ay))
        self.scalp()

    # Hair over the forehead

    def front_cropped(self):
        self.shape(self.hair, (-16.6, -3), (-18, -16, -10, -24, 0, -24), (10, -24, 18, -16, 16.6, -3),
                   (15, -9, 12, -12, 8, -12.5), (-8, -12.5), (-12, -12, -15, -9, -16.6, -3))

    def front_parted(self):
        self.twice(lambda: self.shape(self.hair, (-1, -24), (13, -25, 21, -15, 19.5, 6), (18, 10, 17, 12, 16, 14),
                                      (16.5, 2, 13, -8, -1, -15)))
        self.gloss()

    def front_swept(self):
        self.shape(self.hair, (-19, 9), (-22, -14, -12, -25, 2, -24.5), (15, -24, 21, -14, 19, 9),
                   (16.5, 2, 16, -4, 14, -9), (4, -6, -6, -6, -12, -10), (-15, -4, -16, 2, -19, 9))
        self.line(dark(self.hair, 0.2), 1, (14, -9), (6, -17, -2, -19, -8, -19))
        self.gloss()

    def front_straight(self):
        self.shape(self.hair, (-18.5, 20), (-22, -14, -12, -25, 0, -25), (12, -25, 22, -14, 18.5, 20), (14.5, 17),
                   (15, 4, 15, -2, 14, -6.5), (-14, -6.5), (-15, -2, -15, 4, -14.5, 17))
        for x in (-7, 0, 7):
            self.line(dark(self.hair, 0.22), 0.9, (x, -7), (x * 0.8, -13))
        self.gloss()

    def front_spiky(self):
        self.shape(self.hair, (-18.5, 8), (-21, -14, -12, -25, 0, -25), (12, -25, 21, -14, 18.5, 8), (15.5, -7),
                   (12, -3), (8, -11), (3, -3.5), (-2, -11), (-7, -4), (-11, -11), (-15.5, -2))
        self.gloss()

    def gloss(self):
        self.line(light(self.hair, 0.45), 1.8, (-12, -16), (-8, -20.5, -3, -21.5, 2, -21.5), alpha=0.7)

    # What they are known by

    def mark_earring(self):
        self.twice(lambda: self.oval("FFE48A", 16.5, 9, 1.4, 2.6))

    def mark_goggles(self):
        self.line("3C3430", 3, (-18.5, -13), (-8, -18, 8, -18, 18.5, -13))
        self.twice(lambda: (self.oval("3C3430", 6.6, -16, 5.2, 4.2), self.oval("8CE4E0", 6.6, -16, 3.6, 2.7)))

    def mark_feather(self):
        self.shape(light(self.dress, 0.35), (17, -10), (30, -14, 34, -24, 33, -32), (24, -28, 18, -20, 17, -10))
        self.line(self.dress, 1, (17, -10), (24, -18, 29, -24, 33, -32))

    def mark_hat(self):
        color = light(self.dress, 0.35) if sum(self.hair) > 2 else self.hair
        self.shape(color, (-17, -14), (-11, -30, -3, -38, 9, -42), (10, -34, 15, -24, 17, -14))
        self.oval(dark(color, 0.12), 0, -14, 28, 5.4)
        self.shape(self.dress if color == self.hair else "FFFFFF", (-16.5, -17), (-6, -13.5, 6, -13.5, 16.5, -17),
                   (15.6, -22), (6, -18.5, -6, -18.5, -15, -22))

    def mark_rose(self):
        for i, radius in enumerate((6, 4.2, 2.2)):
            self.oval(mix("D81C48", "FF90A0", i * 0.3), -15, -14, radius)
        self.shape("3C7C40", (-21, -10), (-27, -8), (-22, -5.5))

    def mark_scar(self):
        self.line("C85050", 1.2, (9.5, 6.5), (12.5, 12))

    def mark_flower(self):
        for i in range(5):
            turn = 2 * math.pi * i / 5
            self.oval("FFFFFF", 14 + 3.4 * math.sin(turn), -13 - 3.4 * math.cos(turn), 2.6)
        self.oval("58C070", 14, -13, 2)

    def mark_mask(self):
        self.shape(dark(self.dress, 0.35), (-16, 5.5), (-8, 8, 8, 8, 16, 5.5), (14, 15, 8, 19, 0, 22),
                   (-8, 19, -14, 15, -16, 5.5))

    def mark_tufts(self):
        """Of feathers, like an owl's."""
        self.twice(lambda: [self.shape(mix(self.hair, "C8A060", 0.45 * (i % 2)), (9 + 2 * i, -22 + 3 * i),
                                       (17 + 4 * i, -31 + 6 * i), (17 + i, -13 + 2 * i)) for i in range(3)])

    def mark_beard(self):
        self.shape(self.hair, (-16, 0), (-15, 5, -12, 8, -7, 8.4), (-3, 8.2, 3, 8.2, 7, 8.4), (12, 8, 15, 5, 16, 0),
                   (17, 14, 10, 24, 0, 25), (-10, 24, -17, 14, -16, 0))
        self.line("E0A08C", 1.8, (-3.4, 13), (-1.5, 14.6, 1.5, 14.6, 3.4, 13))

    def mark_armour(self):
        self.twice(lambda: (self.oval(light(self.dress, 0.3), 31, 31, 13, 10),
                            self.oval(dark(self.dress, 0.18), 31, 33, 10, 7)))

    def mark_band(self):
        self.line("D8A848", 3.4, (-18.6, -9), (-8, -13.5, 8, -13.5, 18.6, -9))
        self.oval("E84838", 0, -12.6, 2.6)

    def mark_bolt(self):
        self.shape("F8C020", (3, -24), (-4, -14), (0, -14), (-4, -5), (6, -16), (2, -16), (7, -24))

    def mark_ribbon(self):
        self.shape(self.dress, (9, -21), (14, -30), (18, -24), (25, -26), (22, -17), (15, -18))

    def mark_freckles(self):
        self.twice(lambda: [self.oval("B87048", x, y, 0.6) for x, y in ((8, 7.5), (10.5, 8.6), (12.4, 7))])

    def mark_crystal(self):
        self.shape("90F0F8", (0, 33), (3.4, 37.5), (0, 43), (-3.4, 37.5))

    def mark_knot(self):
        self.oval(self.hair, 0, -28, 6, 6.5)
        self.line("3C58A0", 2, (-11, -25), (11, -31))

    def mark_crown(self):
        for x, y, size in ((0, -26, 6), (-10, -23, 4), (10, -23, 4)):
            self.star("FFF6C0", x, y, size, inner=0.42)

    def mark_dragon(self):
        self.shape("58C89C", (22, 24), (20, 14, 28, 9, 33, 12), (38, 14, 38, 19, 33, 20), (35, 26, 30, 32, 24, 33))
        self.shape("F8E890", (26, 12), (25, 5), (30, 10))
        self.oval("20242C", 31, 15, 1.3, 1.6)

    def mark_hood(self):
        self.shape(self.dress, (-27, 30), (-30, -8, -22, -36, 0, -38), (22, -36, 30, -8, 27, 30), (15, 22),
                   (21, 4, 20, -6, 0, -10), (-20, -6, -21, 4, -15, 22))
        self.line(light(self.dress, 0.35), 1.4, (-15, 22), (-21, 4, -20, -6, 0, -10), (20, -6, 21, 4, 15, 22))


def promotion(companion, name, motto, whom):
    """The face before a dusk over hills, and what the player may look forward to."""
    a = Pen(1280, 720)
    ground = FACES[companion][1]
    a.blend(560, (0, "1C2C58"), (1, mix("5C7890", ground, 0.25)))
    glow = cairo.RadialGradient(420, 320, 180, 420, 320, 420)
    glow.add_color_stop_rgba(0, *light(ground), 0.5)
    glow.add_color_stop_rgba(1, *light(ground), 0)
    a.c.set_source(glow)
    a.c.paint()
    for hill, color in enumerate(("4C6474", "34505C", "203840", "10242C")):
        slope = [(x, 410 + 80 * hill - 18 * (math.sin(x / (150 - 18 * hill) + 2 * hill) +
                                             0.4 * math.sin(x / 47 + 5 * hill))) for x in range(0, 1290, 10)]
        a.shape(color, (0, 720), *slope, (1280, 720), alpha=0.85)
    a.c.set_source_surface(Face(*FACES[companion], scale=4.375).surface, 210, 110)
    a.c.paint()
    a.c.set_line_join(cairo.LINE_JOIN_MITER)
    a.c.select_font_face("WenQuanYi Micro Hei")
    for text, size, y, color in (("明天登录", 40, 190, "FFFFFF"), (name, 108, 308, "FFD060"), (motto, 38, 372, "FFFFFF"),
                                 (f"领取碎片，请{whom}与你同行", 30, 442, "C8D4F8")):
        a.c.set_font_size(size)
        a.c.move_to(726, y)
        a.c.text_path(text)
        a.c.set_source_rgb(*rgb("241C30"))
        a.c.set_line_width(size / 16)
        a.c.stroke_preserve()
        a.fill(color)
    return a


def main():
    for doll, *_ in FACES.values():
        if lacking := {"color", "hair", "eyes"} - LOOKS.get("character/" + doll, {}).keys():
            sys.exit(f"host/looks.json: character/{doll} lacks {', '.join(sorted(lacking))}")
    for companion, traits in FACES.items():
        Face(*traits).save(PICTURES / f"portrait/{companion}.png", isSmooth=True)
    for companion, (file, *words) in COMERS.items():
        promotion(companion, *words).save(PICTURES / f"main/{file}.jpg")


main()
