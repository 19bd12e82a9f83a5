"""The map of the world, and that of the town."""

import math
import random
from functools import partial

from buildings import BLUE, GOLD, GREEN, LAMP, RED, STONE, TEAL, TIMBER, VIOLET, WALL, Builder
from pen import INK, dark, light, mix

WORLD, TOWN = (1100, 560), 512
GRASS, SAND = "9CC070", "E4CC98"


def blot(a, color, x, y, w, h, seed, rough=0.16, alpha=1.0):
    dice = random.Random(seed)
    count = 22
    points = []
    for i in range(count):
        t, r = 2 * math.pi * i / count, 1 + rough * (2 * dice.random() - 1)
        points.append((x + w * r * math.cos(t), y + h * r * math.sin(t)))
    middle = [((p[0] + q[0]) / 2, (p[1] + q[1]) / 2)
              for p, q in zip(points, points[1:] + points[:1])]
    a.c.move_to(*middle[-1])
    for p, m in zip(points, middle):
        a.c.curve_to(*p, *p, *m)
    a.c.close_path()
    a.fill(color, alpha)


def peak(a, x, y, s, color="8A94A8", snow=True):
    a.shape(light(color, 0.2), (x - 26 * s, y), (x - 3 * s, y - 44 * s), (x + 4 * s, y))
    a.shape(dark(color, 0.2), (x + 4 * s, y), (x - 3 * s, y - 44 * s), (x + 26 * s, y))
    if snow:
        a.shape("FFFFFF", (x - 12 * s, y - 27 * s), (x - 3 * s, y - 44 * s),
                (x + 8 * s, y - 27 * s), (x + 2 * s, y - 30 * s), (x - 4 * s, y - 24 * s))


# What stands at a place of the map, by its number there. Drawn on the ground at 0, 0.


def village(a, roofs=(RED, ), high=18):
    for i, (x, y) in enumerate(((-30, -8), (4, -10), (-14, 2), (20, 3))[:max(2, 2 * len(roofs))]):
        a.house(roofs[i % len(roofs)], WALL, x, y, 20, high - 4 * (i % 2), 11)


def capital(a):
    a.box(STONE, -46, -6, 92, 15, 10)
    a.pillar(STONE, 2, -10, 12, 46)
    a.cone(BLUE, 2, -54, 17, 26)
    a.flag(GOLD, 2, -76, 17, 13)
    for x in (-34, 30):
        a.pillar(STONE, x, -4, 9, 30)
        a.cone(BLUE, x, -32, 13, 18)
    a.house(RED, WALL, -26, 2, 20, 13, 9)
    a.house(RED, WALL, 6, 3, 18, 12, 8)


def gate(a):
    for x in (-26, 26):
        a.pillar("9C8878", x, 0, 11, 40)
        a.rect("7C6858", x - 13, -46, 26, 8)
        a.shape("F07830", (x - 6, -45), (x - 5, -56, x, -58, x, -66),
                (x + 6, -56, x + 7, -52, x + 5, -45))
        a.shape(LAMP, (x - 3, -45), (x - 2, -51, x, -52, x, -57),
                (x + 3, -51, x + 3, -49, x + 2, -45))
    a.rect("8C7868", -18, -28, 36, 28)
    a.door(0, 0, 18, 20)


def skull(a):
    peak(a, 0, 0, 1.05, "7A5A5A", False)
    a.oval("F4ECDC", -1, -22, 13, 12)
    a.rect("F4ECDC", -8, -14, 14, 9)
    for x in (-6, 4):
        a.oval("3A1820", x, -21, 3.4, 4)
    for x in (-4, -1, 2):
        a.rect("3A1820", x, -9, 1.4, 4)


def ring(a):
    a.oval(dark(STONE), 0, -8, 40, 15)
    a.oval(STONE, 0, -12, 38, 14)
    a.oval("E4C890", 0, -12, 27, 9)
    for x in (-36, 30):
        a.flag(RED, x, -10, 30, 16)
    a.line("F4F4FC", 3, (-9, -8), (9, -24))
    a.line("F4F4FC", 3, (9, -8), (-9, -24))


def elite(a, color=RED):
    a.box(STONE, -26, 0, 44, 24, 14)
    for x in (-27, -10, 7):
        a.box(STONE, x, -24, 10, 7, 5)
    a.shape(color, (-14, -21), (6, -21), (6, -6), (-4, -1), (-14, -6))
    a.shape(GOLD, (-4, -19), (-1, -12), (4, -11), (0, -7), (1, -3), (-4, -6), (-9, -3), (-8, -7),
            (-12, -11), (-7, -12))


def book(a):
    a.shape("8C4C3C", (-32, -3), (0, 5), (32, -3), (32, -30), (0, -22), (-32, -30))
    a.shape("FBF2DC", (-28, -7), (-14, -10, -6, -6, 0, -1), (0, -26), (-6, -32, -16, -35, -28, -32))
    a.shape("EEDFC0", (28, -7), (14, -10, 6, -6, 0, -1), (0, -26), (6, -32, 16, -35, 28, -32))
    for i in range(3):
        a.line("A89478", 1.6, (-23, -26 + 6 * i), (-6, -22 + 6 * i))
        a.line("A89478", 1.6, (23, -26 + 6 * i), (6, -22 + 6 * i))


def homestead(a):
    a.house(TEAL, WALL, -20, 0, 30, 20, 16)
    a.door(-5, 0, 9, 14)
    a.tree(34, 0, 0.7)
    a.tree(-34, 0, 0.6)


def hourglass(a):
    a.glow("78D8FF", 0, -26, 40, 0.7)
    for y in (-2, -52):
        a.rect(GOLD, -19, y - 4, 38, 7)
    a.shape("CFF0FF", (-14, -48), (14, -48), (12, -34, 2, -30, 2, -27), (2, -24, 12, -20, 14, -6),
            (-14, -6), (-12, -20, -2, -24, -2, -27), (-2, -30, -12, -34, -14, -48))
    a.shape(GOLD, (-12, -6), (0, -18), (12, -6))
    a.shape(GOLD, (-9, -40), (9, -40), (0, -29))


def camps(a):
    for x, color in ((-20, "EDEFF8"), (20, "5C3C6C")):
        a.shape(light(color, 0.1), (x - 20, 0), (x - 3, -32), (x + 3, 0))
        a.shape(dark(color, 0.2), (x + 3, 0), (x - 3, -32), (x + 20, -2))
        a.flag(GOLD if x < 0 else RED, x - 3, -30, 20, 13)


def ruins(a):
    a.box("C8B890", -36, 0, 66, 8, 12)
    for x, h in ((-30, 36), (-10, 24), (10, 38), (24, 16)):
        a.pillar("D8C8A0", x, -8, 5, h)
        a.rect("B8A880", x - 7, -10 - h, 14, 5)
    a.rect("D8C8A0", 4, -52, 28, 5)


def runes(a):
    a.glow("B89CFF", 0, -20, 42, 0.6)
    for x, h in ((-28, 28), (0, 46), (28, 30)):
        a.shape("7C78A0", (x - 10, 0), (x - 8, -h), (x + 2, -h - 7), (x + 9, -h + 3), (x + 11, 0))
        a.line("E8D8FF", 2.4, (x - 4, -h * 0.3), (x, -h * 0.75), (x + 5, -h * 0.4),
               (x - 4, -h * 0.55))


def claws(a):
    for x, h, lean in ((-28, 34, 10), (-8, 48, 5), (14, 46, -6), (32, 32, -12)):
        a.shape("5C3844", (x - 10, 0), (x - 7, -0.6 * h, x + lean, -0.8 * h, x + lean, -h),
                (x + 3, -0.6 * h, x + 9, -0.4 * h, x + 9, 0))
        a.shape("8C5464", (x - 10, 0), (x - 7, -0.6 * h, x + lean, -0.8 * h, x + lean, -h),
                (x - 2, -0.5 * h, x - 1, -0.3 * h, x - 1, 0))
    a.glow("FF5040", 2, -4, 24, 0.6)


def snow(a):
    for x, y, s in ((-44, -6, 1), (38, -8, 1.05), (-6, 0, 1.35)):
        peak(a, x, y, s)
    for x in (-60, -28, 28, 58):
        a.fir(x, 6, 0.55, "88B4B8")


def dunes(a):
    for x, y, w in ((-28, -8, 44), (30, -4, 48), (-4, 4, 54)):
        a.shape("F2D490", (x - w, y), (x - 0.4 * w, y - 8, x - 0.2 * w, y - 26, x, y - 24),
                (x + 0.1 * w, y - 12, x + 0.1 * w, y - 4, x + 0.2 * w, y))
        a.shape("CE9E58", (x + 0.2 * w, y), (x + 0.1 * w, y - 4, x + 0.1 * w, y - 12, x, y - 24),
                (x + 0.5 * w, y - 20, x + 0.7 * w, y - 4, x + w, y))
    a.shape("E8BE74", (-40, -8), (-18, -42), (-10, -8))
    a.shape("B88848", (-10, -8), (-18, -42), (6, -10))
    a.line("5C8C4C", 7, (46, 4), (46, -24))
    a.line("5C8C4C", 5, (46, -10), (57, -10), (57, -20))


def storm(a):
    for x, s in ((-34, 0.9), (34, 1)):
        peak(a, x, 0, s, "6C6690", False)
    for dx, dy, w, h in ((0, -44, 40, 12), (-16, -52, 20, 14), (14, -55, 23, 16)):
        a.oval("524C78", dx, dy, w, h)
    a.glow("FFE860", 0, -18, 28, 0.6)
    a.shape("FFE860", (4, -40), (-11, -16), (-2, -17), (-7, 4), (12, -22), (3, -21), (10, -40))


def iron(a):
    for x, h in ((-40, 40), (-14, 56), (34, 46)):
        for i, r in enumerate((5, 8, 11)):
            a.oval("6C6468", x + 5 + 6 * i, -h - 8 - 9 * i, r, 0.8 * r, alpha=0.6 - 0.15 * i)
        a.pillar("7C6C6C", x, 0, 7, h, 0.8)
        a.rect("F07830", x - 6, -h, 12, 4)
    a.box("8C7470", -34, 4, 70, 26, 16)
    for x in (-22, -2, 18):
        a.window(x, -9, 9, 9)


def steps(a):
    for i in range(5):
        a.box("F4E8C8", -46 + 8 * i, 4 - 8 * i, 80 - 16 * i, 8, 10)
    a.glow("FFF0B0", 0, -50, 40, 0.8)
    for x in (-9, 13):
        a.pillar("FFF8E4", x, -36, 3.4, 24)
    a.shape(GOLD, (-17, -60), (3, -72), (23, -60))


def starless(a):
    a.glow("9C6CFF", 0, -26, 50, 0.7)
    for x, h in ((-36, 26), (-18, 44), (16, 50), (36, 30)):
        a.shape("2C2448", (x - 11, 2), (x - 2, -h), (x + 10, 2))
        a.shape("483C70", (x - 11, 2), (x - 2, -h), (x - 1, 2))
    a.oval("120C24", 0, -30, 14, 14)
    a.ring("E0C8FF", 2.6, 0, -30, 15)


MARKS = {
    1: lambda a: village(a, (GREEN, RED)), 2: skull, 3: ring, 4: elite, 5: lambda a: elite(a, VIOLET), 6: book,
    7: homestead, 8: hourglass, 9: camps, 10: ruins, 11: runes, 12: claws, 13: capital, 14: gate, 15: snow, 16: dunes,
    17: storm, 18: iron, 19: steps, 20: starless,
}
# The lands around, by the place that lies in each: its ground, and how far that goes.
LANDS = {
    15: ("E8F2F8", 190, 96), 16: ("EBCB86", 200, 110), 17: ("8E88B4", 130, 100),
    18: ("A08C84", 190, 90), 19: ("EFE2BC", 170, 92), 20: ("4C4272", 130, 92),
}
ROADS = ((13, 7), (13, 3), (13, 1), (13, 2), (13, 6), (13, 14), (1, 4), (4, 5), (6, 8), (6, 9), (7, 12), (7, 10),
         (10, 11), (14, 12), (10, 15), (3, 16), (16, 4), (2, 17), (17, 18), (5, 18), (9, 19), (19, 20), (11, 19))


def off(x, y, middle, w, h):
    """1 on the edge of an oval."""
    return math.hypot((x - middle[0]) / w, (y - middle[1]) / h)


def world(places):
    """By the numbers of MARKS, where each place lies."""
    a = Builder(*WORLD)
    w, h = WORLD
    middle = w / 2, h / 2
    a.rect("3C78AC", 0, 0, w, h)
    for grow, color in ((46, "4888BA"), (26, "5C9CC8"), (9, "F0DFB0"), (0, GRASS)):
        blot(a, color, w / 2 - 6, h / 2 + 2, 500 + grow, 246 + grow, 11, 0.1)
    for number, (color, wide, high) in LANDS.items():
        for share in (0.35, 0.65, 1):
            grow = 1.3 - 0.3 * share
            blot(a, mix(GRASS, color, share), *places[number], wide * grow, high * grow, number, 0.14)
    for x, y, wide, high, seed in ((470, 250, 150, 70, 1), (640, 360, 120, 50, 2), (330, 190, 90, 40, 3)):
        blot(a, "8CB460", x, y, wide, high, seed, 0.2)
    for one, other in ROADS:
        (x, y), (u, v) = places[one], places[other]
        bend = (x + u) / 2 + 0.12 * (v - y), (y + v) / 2 - 0.12 * (u - x)
        for color, width in (("7C6040", 6), ("F4E0B0", 3.6)):
            a.line(color, width, (x, y + 8), (*bend, *bend, u, v + 8), alpha=0.75)

    dice = random.Random(7)
    for _ in range(900):
        x, y = dice.randint(60, w - 60), dice.randint(50, h - 40)
        if (off(x, y, middle, 470, 220) < 0.95 and min(off(x, y, place, 78, 52) for place in places.values()) > 1 and
                min(off(x, y, places[n], *size) for n, (_, *size) in LANDS.items()) > 1.25):
            (a.fir if dice.random() < 0.4 else a.tree)(x, y, 0.32 + 0.1 * dice.random())
    for _ in range(60):  # waves
        x, y = dice.randint(10, w - 40), dice.randint(10, h - 10)
        if (off(x, y, middle, 560, 300) > 1.02 and
                min(off(x, y, places[n], *size) for n, (_, *size) in LANDS.items()) > 1.7):
            a.line("A8D0E8", 2, (x, y), (x + 5, y - 5, x + 9, y - 5, x + 14, y),
                   (x + 19, y - 5, x + 23, y - 5, x + 28, y), alpha=0.6)
    for number, (x, y) in sorted(places.items(), key=lambda place: place[1][1]):
        a.placed(lambda: (a.oval(INK, 4, 1, 44, 8, alpha=0.22), MARKS[number](a)), x, y + 14)
    return a


# ---- The town, from the areas of its world: each is a rectangle of cells, with its far side at the top of the map.


def cottage(a, x, y, w, h, along):
    """Seen from above and a little from the front; its ridge goes along its front, or away from it."""
    roof = mix(RED, "8C5A40", (x * 7 + y * 3) % 10 / 12)
    a.rect(INK, x + 3, y + 6, w + 3, h + 7, alpha=0.22)
    a.rect(WALL, x + 1, y + h - 2, w - 2, 10)
    for at in range(1, round(w / 11)):
        a.rect(TIMBER, x + 11 * at - 2, y + h + 1, 4, 5)
    if along:
        a.rect(dark(roof, 0.16), x - 1, y - 2, w + 2, h / 2 + 2)
        a.rect(light(roof, 0.1), x - 1, y + h / 2, w + 2, h / 2 + 1)
    else:
        a.rect(light(roof, 0.1), x - 1, y - 2, w / 2 + 1, h + 3)
        a.rect(dark(roof, 0.16), x + w / 2, y - 2, w / 2 + 1, h + 3)


def stall(a, x, y, w, h):
    a.rect(INK, x + 2, y + 3, w, h + 2, alpha=0.22)
    for i in range(6):
        a.rect((RED, "F4E4C8")[i % 2], x + w / 6 * i, y - 2, w / 6, h + 3)


def fountain(a, x, y, w, h):
    """With the star that the town is named after."""
    x, y = x + w / 2, y + h / 2
    a.oval(INK, x + 2, y + 3, w / 2, h / 2, alpha=0.22)
    a.oval(STONE, x, y, w / 2)
    a.oval("6CB8E0", x, y, w / 2 - 4)
    a.pillar(light(STONE), x, y + 2, 4, 14)
    a.star(GOLD, x, y - 16, 9, 4, 0.4)


def hall(a, x, y, w, h):
    """The largest house, with a tower over its door."""
    cottage(a, x, y, w, h, True)
    a.rect(BLUE, x - 1, y - 2, w + 2, h / 2 + 2)
    a.rect(light(BLUE, 0.2), x - 1, y + h / 2, w + 2, h / 2 + 1)
    a.pillar(WALL, x + w / 2, y + h + 8, 15, 50)
    a.door(x + w / 2, y + h + 8, 11, 15)
    a.cone(BLUE, x + w / 2, y + h - 40, 20, 36)
    a.flag(GOLD, x + w / 2, y + h - 74, 16, 12)


def gatehouse(a, x, y, w, h):
    a.rect(INK, x + 3, y + 4, w + 3, h, alpha=0.22)
    a.box(STONE, x, y + h, w - 5, h + 4, 8)
    a.flag(GOLD, x + w / 2, y, 16, 12)


def town(areas):
    a = Builder(TOWN, TOWN)
    whole, inside, *others = areas
    cell = TOWN / (whole["rect"][2] + 1)

    def place(area):
        left, near, right, far = area["rect"]
        return left * cell, TOWN - (far + 1) * cell, (right - left + 1) * cell, (far - near + 1) * cell

    a.rect(dark(STONE, 0.12), 0, 0, TOWN, TOWN)
    for at in range(0, TOWN, 16):  # what stands on the wall
        for x, y in ((at, 0), (at, TOWN - 8), (0, at), (TOWN - 8, at)):
            a.rect(STONE, x, y, 8, 8)
    a.rect(GRASS, *place(inside))
    dice = random.Random(5)
    for _ in range(40):
        blot(a, mix(GRASS, "7CA850", dice.random()), dice.randint(64, TOWN - 64), dice.randint(52, TOWN - 52),
             dice.randint(12, 34), dice.randint(8, 20), dice.random(), 0.3)

    standing = []  # where its foot is, and what draws it
    for area in others:
        at = x, y, w, h = place(area)
        if not area.get("block"):
            continue
        if "stands" in area:
            draw = partial(fountain if area["stands"] == "morningStar" else stall, a, *at)
        elif y + h == TOWN:
            draw = partial(gatehouse, a, *at)
        elif w > 100:
            draw = partial(hall, a, *at)
        else:
            ridge = others[others.index(area) + 1]["rect"]  # of its roof, which is the next area
            draw = partial(cottage, a, *at, ridge[0] == area["rect"][0])
        standing.append((y + h, draw))
        if "stands" not in area and y + h < TOWN:  # a way from its door to the street
            a.line(SAND, 13, (x + w / 2, y + h + 13), (TOWN / 2, y + h + 19))
    a.line(SAND, 36, (TOWN / 2, TOWN), (TOWN / 2, min(foot for foot, _ in standing) + 16))
    for area in others:
        if "block" not in area and 0 < area.get("height", 0) < 20:  # paved
            x, y, w, h = place(area)
            a.rect("B8A888", x - 2, y - 2, w + 4, h + 4)
            a.rect("E4D4B4", x, y, w, h)

    taken = [place(area) for area in others]
    for _ in range(400):
        x, y = dice.randint(26, TOWN - 26), dice.randint(40, TOWN - 20)
        if abs(x - TOWN / 2) > 34 and not any(u - 12 < x < u + w + 12 and v - 6 < y < v + h + 34
                                              for u, v, w, h in taken):
            taken.append((x - 4, y - 20, 8, 8))
            standing.append((y, partial(a.tree if dice.random() < 0.7 else a.fir, x, y, 0.42)))
    for _, draw in sorted(standing, key=lambda one: one[0]):
        draw()
    return a
