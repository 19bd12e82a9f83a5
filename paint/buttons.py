"""Signs of windows and of the city."""

import cairo

from buildings import GOLD
from pen import Pen, dark, light, points_of_star, rgb

PAPER = "FFF8EA"


def wreath():
    """For what has come as far as it can."""
    a = Pen(120, 112)
    a.c.translate(60, 58)
    a.glow("FFD870", 0, -4, 54, 0.7)

    def leaf():
        a.oval(dark(GOLD), 0, 0, 11, 4.6)
        a.oval(light(GOLD), -1, -1, 8, 2.6)

    for i in range(8):
        a.twice(lambda: a.placed(lambda: a.placed(leaf, 42, turn=52), turn=101 + 20.7 * i))
    star = points_of_star(0, -3, 25)
    a.shape(GOLD, *star)
    for i in range(0, 10, 2):
        a.shape(light(GOLD, 0.5), star[i], star[i - 1], (0, -3))
    return a


def map_sign():
    """Below a place of the map. The part above lets one tap what stands there."""
    a = Pen(132, 116)
    a.rounded("E8C878", 1, 71, 130, 44, 12)
    a.rounded("1C2A44", 3, 73, 126, 40, 10)
    return a


def round():
    a = Pen(96, 96)
    shade = cairo.LinearGradient(0, 2, 0, 94)
    for at, color in ((0, "5C7CA8"), (1, "1C2C4C")):
        shade.add_color_stop_rgb(at, *rgb(color))
    a.trace_oval(48, 48, 46, 46)
    a.c.set_source(shade)
    a.c.fill()
    return a


def field():
    """Where one types."""
    a = Pen(440, 54)
    a.rounded("7088B0", 0, 0, 440, 54, 12, alpha=0.9)
    a.rounded("0C1626", 2, 2, 436, 50, 10)
    return a


def fold():
    a = Pen(60, 60)
    for x in (14, 30):
        a.line(PAPER, 7, (x, 14), (x + 15, 30), (x, 46))
    return a


def turn():
    a = Pen(60, 60)
    a.c.translate(30, 30)
    for side in (0, 180):
        a.placed(lambda: (a.line(PAPER, 6, (-20, -9), (14, -9)),
                          a.shape(PAPER, (12, -21), (26, -9), (12, 3))), turn=side)
    return a


def menu():
    a = Pen(60, 60)
    for i in range(9):
        a.rect(PAPER, 10 + 15 * (i % 3), 10 + 15 * (i // 3), 10, 10)
    return a


def more():
    a = Pen(60, 60)
    a.line(PAPER, 8, (14, 38), (30, 21), (46, 38))
    return a
