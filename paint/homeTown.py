"""The buildings of the home town: each level adds something that one sees. 0, 0 is the middle of the ground."""

import math

from buildings import BLUE, BRICK, GOLD, LAMP, RED, STONE, TEAL, TIMBER, VIOLET, WALL, Builder
from pen import INK, dark, light


def plot(a):
    a.oval("B08A5E", 0, -4, 92, 15)
    a.oval("C49C6C", -4, -6, 78, 11)
    for i in range(4):
        a.box("C89A60", -58 + 5 * i, -8 - 7 * i, 50 - 6 * i, 5, 10)
    a.rect(TIMBER, 32, -54, 5, 52)
    a.rect(dark(TIMBER), 8, -66, 54, 30)
    a.rect("D8AC74", 10, -64, 50, 26)
    a.line(dark(TIMBER), 3.4, (24, -51), (32, -44), (47, -59))
    for x in (-104, -84, 84, 104):
        a.box("A87850", x - 3, 0, 6, 26, 3)
    for x in (-104, 84):
        a.rect("C08C5C", x - 4, -20, 28, 5)


def hunters(a, level):
    if level >= 4:  # a keep behind
        a.box(STONE, 30, -12, 62, 150, 22)
        for i in range(4):
            a.box(STONE, 28 + 18 * i, -160, 11, 12, 6)
        a.window(60, -126)
        a.flag(GOLD, 64, -170, 44, 30)
    elif level >= 2:  # a lookout
        for x in (46, 88):
            a.line(TIMBER, 6, (x, -6), (x + (4 if x < 60 else -4), -112))
        a.line(dark(TIMBER), 3.5, (48, -20), (86, -70), (50, -100))
        a.box("B98656", 38, -106, 58, 16, 14)
        a.cone(RED, 72, -142, 42, 34)
        a.rect(TIMBER, 44, -142, 4, 22)
        a.rect(TIMBER, 90, -142, 4, 22)
        a.flag(GOLD, 72, -172, 26, 20)
    floors = 2 if level >= 3 else 1
    a.house(RED, WALL, -72, 0, 92, 46 * floors + 8, 44)
    for i in range(floors + 1):
        a.rect(TIMBER, -72, -46 * i - 8 if i else -5, 92, 5)
    for x in (-72, 15):
        a.rect(TIMBER, x, -46 * floors - 8, 5, 46 * floors + 8)
    a.door(-26, -2, 24, 36)
    a.window(-54, -30)
    a.window(2, -30)
    if floors == 2:
        for x in (-54, -26, 2):
            a.window(x, -76)
    y = -46 * floors - 26  # the sign: two swords
    a.oval(dark(RED), -26, y, 14, 14)
    a.oval(GOLD, -26, y, 11.5, 11.5)
    a.line(dark(TIMBER), 2.6, (-33, y + 7), (-19, y - 7))
    a.line(dark(TIMBER), 2.6, (-19, y + 7), (-33, y - 7))
    for x in (-124, -88):  # what is asked for
        a.rect(TIMBER, x, -48, 5, 48)
    a.rect(dark(TIMBER), -126, -54, 46, 34)
    for x, y, c in ((-122, -50, "F4E6C4"), (-106, -48, "F8F0DC"), (-92, -51, "F0C890"),
                    (-114, -34, "F8F0DC"), (-98, -34, "F4D8A8")):
        a.rect(c, x, y, 11, 12)
    if level >= 3:
        a.flag(RED, 112, 0, 74, 26)
        a.flag(RED, -132, 0, 84, 26)


def factory(a, level):
    stacks = [(x, h) for need, x, h in ((1, 70, 92), (2, 44, 112), (4, 96, 76), (7, 18, 134))
              if level >= need]
    for x, h in stacks:
        for i, r in enumerate((7, 10, 14)):
            a.oval("D8F0D0", x + 8 + 9 * i, -h - 26 - 17 * i, r, 0.8 * r, alpha=0.62 - 0.16 * i)
        a.pillar(BRICK, x, -10, 9, h, 0.8)
        a.rect(GOLD, x - 10, -h - 16, 20, 7)
    high = 78 if level >= 5 else 54
    a.box(BRICK, -60, 0, 116, high, 46)
    for row in range(1, high // 9):
        a.line(dark(BRICK, 0.15), 1, (-60, -9 * row), (56, -9 * row))
    for i in range(3):  # a roof like a saw, as such halls have
        x = -60 + 116 / 3 * i
        a.shape(dark(TEAL, 0.15), (x, -high), (x + 39, -high), (x + 85, -high - 18),
                (x + 48, -high - 46), (x + 2, -high - 27))
        a.shape(light(TEAL, 0.12), (x - 3, -high + 2), (x + 2, -high - 29), (x + 40, -high + 2))
    a.door(-4, 0, 34, 40, "8C6038")
    for x in (-40, 34):
        a.window(x, -28, 16, 18)
        if level >= 5:
            a.window(x, -61, 16, 14)
    if level >= 3:  # the kettle where it is made
        a.line(GOLD, 7, (-92, -66), (-92, -84, -60, -84, -52, -60))
        for x in (-114, -76):
            a.line(dark(BRICK), 5, (x, 0), (x + 4, -24))
        a.oval(dark(GOLD, 0.35), -93, -40, 29, 30)
        a.oval(GOLD, -95, -42, 26, 27)
        a.oval(light(GOLD, 0.6), -105, -52, 8, 9)
        a.rect(dark(GOLD, 0.3), -122, -42, 56, 4)
    if level >= 6:
        for x, y in ((84, -4), (97, -4), (110, -4), (90, -12), (104, -12), (97, -20)):
            a.oval(dark(GOLD, 0.35), x, y + 2, 9, 5.5)
            a.oval(light(GOLD, 0.2), x, y, 9, 5.5)
    if level >= 8:  # a sun of gold
        for i in range(12):
            t = math.pi * i / 6
            a.line(GOLD, 4, (-6, -high - 30),
                   (-6 + 30 * math.cos(t), -high - 30 + 30 * math.sin(t)))
        a.oval(dark(GOLD, 0.3), -6, -high - 30, 20, 20)
        a.oval(light(GOLD, 0.3), -6, -high - 30, 16, 16)


def tower(a, level):
    high = 62 + 14 * level
    a.glow("78D8FF", 0, -high - 36, 44 + 6 * level, 0.35 + 0.04 * level)
    a.oval(dark(STONE), 4, -5, 78, 15)
    a.oval(STONE, 0, -9, 74, 13)
    a.oval(light(STONE), -2, -13, 62, 10)
    for side in (-1, 1):  # buttresses
        if level >= 2:
            a.pillar("8E96B4", side * 50, -10, 10, 26 + 5 * level, 0.7)
            a.crystal(side * 50, -34 - 5 * level, 9 + 0.5 * level)
    a.pillar("8E96B4", 0, -12, 36, high, 0.6)
    for i in range((high - 20) // 26):
        y, w = -38 - 26 * i, 37 - 15 * (26 + 26 * i) / high
        a.rect("4A5688", -w, y, 2 * w, 4)
        a.glow("78D8FF", 0, y - 12, 11, 0.7)
        a.rect("C8F2FF", -3, y - 17, 6, 11)
    a.door(0, -10, 20, 26, "4A5688")
    a.shape("4A5688", (-32, -high - 16), (32, -high - 16), (22, -high - 6), (-22, -high - 6))
    a.shape(BLUE, (-32, -high - 16), (-24, -high - 34), (-17, -high - 16))
    a.shape(dark(BLUE), (32, -high - 16), (24, -high - 34), (17, -high - 16))
    a.crystal(0, -high - 18, 19 + 1.6 * level)
    if level >= 4:
        a.line(GOLD, 3.6, (-43, -high - 37), (-30, -high - 22, 30, -high - 22, 43, -high - 37))
    for need, x, y in ((3, -58, -104), (5, 62, -128), (6, -84, -66), (7, 88, -78), (8, -76, -148)):
        if level >= need:
            a.glow("78D8FF", x, y - 9, 20, 0.5)
            a.crystal(x, y, 11)


def explorers(a, level):
    if level >= 4:  # a balloon over all
        x, y = -74, -150
        for dx in (-14, 14):
            a.line(TIMBER, 1.4, (x + dx, y + 22), (x + 0.5 * dx, y + 52))
        a.oval(VIOLET, x, y, 33, 37)
        a.oval(light(VIOLET, 0.35), x - 2, y, 18, 37)
        a.oval(GOLD, x, y, 7, 37)
        a.box("B98656", x - 10, y + 64, 20, 13, 4)
    if level >= 3:  # where one looks for stars
        a.pillar("C4BCD8", 58, -6, 44, 64, 0.94)
        a.rect(GOLD, 15, -74, 86, 6)
        a.c.save()
        a.c.rectangle(0, -140, 130, 66)
        a.c.clip()
        a.oval(VIOLET, 58, -74, 41, 46)
        a.oval(light(VIOLET, 0.2), 46, -82, 20, 30)
        a.shape("2A2450", (58, -74), (56, -122), (78, -116), (76, -74))
        a.c.restore()
        a.line("8088A8", 11, (66, -92), (92, -128))
        a.line(GOLD, 12, (90, -125), (93, -129))
        a.door(58, -6, 22, 32)
        for x in (32, 84):
            a.window(x, -44, 10, 14)
    if level >= 5:  # a gate to where it leads
        a.glow("B89CFF", -100, -42, 44, 0.7)
        a.ring("8C84B0", 10, -100, -40, 27)
        a.oval("D8C8FF", -100, -40, 20, 20, alpha=0.75)
        a.box("8C84B0", -122, 0, 40, 12, 8)
    if level >= 6:
        for x, y, s in ((10, -170, 9), (40, -190, 6), (100, -176, 8), (-20, -196, 6),
                        (76, -152, 5)):
            a.glow(LAMP, x, y, 2.4 * s, 0.6)
            a.star(LAMP, x, y, s, 4, 0.35)
    # The tent, which comes first
    a.shape(light(VIOLET, 0.12), (-74, 0), (-34, -70), (-18, 0))
    a.shape(dark(VIOLET, 0.1), (-18, 0), (-34, -70), (10, -12), (16, -2))
    a.shape("2A2450", (-56, 0), (-36, -46), (-30, 0))
    a.shape(GOLD, (-74, 0), (-34, -70), (-31, -64), (-68, 0))
    a.flag(GOLD, -34, -66, 22, 16)
    a.glow("FFB040", 26, -8, 36, 0.7)  # a fire
    a.line(TIMBER, 5, (14, -1), (38, -6))
    a.line(TIMBER, 5, (38, -1), (14, -6))
    a.shape("F07830", (16, -5), (16, -18, 24, -20, 25, -34), (34, -22, 37, -16, 36, -5))
    a.shape(LAMP, (21, -5), (21, -13, 26, -15, 26, -23), (31, -15, 32, -12, 31, -5))
    if level >= 2:
        a.lantern(-92, 0, 52)
        a.lantern(112, 0, 46)


# By the numbers of Hometown_cfg, with their highest levels.
BUILDINGS = {2: (hunters, 4), 3: (factory, 8), 5: (tower, 8), 6: (explorers, 6)}


def building(draw, level):
    a = Builder(324, 310)
    a.c.translate(162, 292)
    a.c.scale(1.16, 1.16)
    a.oval(INK, 6, -2, 104, 10, alpha=0.2)
    draw(a, level) if level else plot(a)
    return a
