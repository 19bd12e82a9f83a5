"""What lies behind windows. All but the home town is dark, so that boards and words stand out."""

import random

from buildings import BLUE, GREEN, LAMP, RED, TEAL, VIOLET, WALL, Builder
from pen import mix

SIZE = 1280, 720


def ridge(a, color, base, high, seed, step=40):
    """Hills from edge to edge."""
    dice = random.Random(seed)
    w, h = a.size
    a.c.move_to(0, h)
    y = base - dice.random() * high
    a.c.line_to(0, y)
    for x in range(0, w, step):
        to = base - dice.random() * high
        a.c.curve_to(x + step / 2, y, x + step / 2, to, x + step, to)
        y = to
    a.c.line_to(w, h)
    a.c.close_path()
    a.fill(color)


def valley():
    """Where the home town stands: four plots side by side along a street."""
    a = Builder(*SIZE)
    a.blend(420, (0, "3D7FC0"), (0.55, "8CC4E4"), (1, "FBE6C0"))
    a.glow("FFF4D0", 960, 150, 260, 1)
    a.oval("FFFBEA", 960, 150, 34, 34)
    for x, y, s in ((180, 150, 1.1), (620, 110, 0.8), (1150, 210, 0.7), (400, 215, 0.6)):
        for dx, dy, w, h in ((0, 0, 70, 17), (-22, -12, 32, 20), (18, -17, 38, 25)):
            a.oval("FFFFFF", x + dx * s, y + dy * s, w * s, h * s, alpha=0.85)
    ridge(a, "9DB8D4", 330, 120, 5, 160)
    ridge(a, "7FA6A8", 360, 70, 9, 130)
    ridge(a, "6E9F78", 385, 44, 2, 110)
    dice = random.Random(4)
    for x in range(10, 1280, 30):
        a.fir(x + dice.randint(-9, 9), 402 + dice.randint(-7, 7), 0.7 + 0.3 * dice.random(),
              mix("4C8666", "7FA6A8", 0.3 * dice.random()))
    ridge(a, "84B45C", 402, 8, 3, 200)
    a.shape("76A652", (0, 440), (400, 425, 900, 455, 1280, 435), (1280, 720), (0, 720))
    a.shape("DDBE8C", (0, 452), (300, 436, 900, 470, 1280, 448), (1280, 494),
            (900, 516, 300, 482, 0, 498))
    a.shape("CBAA76", (0, 488), (300, 472, 900, 506, 1280, 484), (1280, 494),
            (900, 516, 300, 482, 0, 498))
    for _ in range(90):
        x, y = dice.randint(0, 1280), dice.randint(456, 486)
        a.oval("C9A874", x, y, dice.randint(4, 11), 2.2)
    a.shape("5F9248", (0, 540), (400, 520, 900, 560, 1280, 535), (1280, 720), (0, 720))
    a.shape("4C7C40", (0, 640), (400, 620, 900, 660, 1280, 630), (1280, 720), (0, 720))
    for _ in range(240):
        x, y = dice.randint(0, 1280), dice.randint(520, 715)
        kind = dice.choice(("F4E27A", "FFFFFF", "E88C9C", "8CBC5C", "8CBC5C", "8CBC5C"))
        if kind == "8CBC5C":
            a.line(kind, 2, (x, y), (x - 3, y - 7), alpha=0.6)
            a.line(kind, 2, (x, y), (x + 3, y - 8), alpha=0.6)
        else:
            a.oval(kind, x, y, 2.4, 2.4, alpha=0.8)
    for x in (48, 350, 640, 930, 1232):
        a.tree(x, 442, 1.3, GREEN if x % 4 else "78A850")
    return a


def darkened(a):
    a.rect("04080F", 0, 0, *SIZE, alpha=0.43)
    return a


def forge():
    a = Builder(*SIZE)
    a.rect("2A1A20", 0, 0, 1280, 720)
    for row in range(18):
        for i in range(-1, 11):
            x = 130 * i + 65 * (row % 2)
            a.rect(mix("4A2C2C", "5C3630",
                       random.Random(row * 31 + i).random()), x, 42 * row, 126, 38)
    for x in (90, 1190):
        a.glow("FF8030", x, 520, 420, 0.75)
        a.box("5C4A4C", x - 100, 720, 190, 330, 10)
        a.shape("1C1014", (x - 62, 650), (x - 62, 500, x + 52, 500, x + 52, 650))
        a.shape("F07020", (x - 50, 650), (x - 46, 590, x - 20, 590, x - 14, 536),
                (x + 10, 580, x + 44, 580, x + 42, 650))
        a.shape(LAMP, (x - 30, 650), (x - 28, 615, x - 10, 612, x - 6, 580),
                (x + 10, 610, x + 24, 620, x + 22, 650))
    a.line("8C6A4C", 12, (0, 26), (1280, 26))
    for i, x in enumerate(range(60, 1280, 72)):
        a.line("3A2A2C", 3, (x, 26), (x, 56))
        (a.shape("A8A4B0", (x - 6, 56), (x + 6, 56), (x + 5, 130), (x, 148),
                 (x - 5, 130)) if i % 2 else a.shape("8C8894", (x - 18, 60), (x + 18, 60),
                                                     (x + 18, 90, x + 6, 108, x, 114),
                                                     (x - 6, 108, x - 18, 90, x - 18, 60)))
    return darkened(a)


def market():
    a = Builder(*SIZE)
    a.blend(600, (0, "2C2C66"), (0.6, "9C5C88"), (1, "F4A468"))
    for i, x in enumerate(range(-30, 1300, 128)):
        a.house(mix((RED, BLUE, TEAL, VIOLET)[i % 4], "3C2450", 0.45), mix(WALL, "5C3C5C", 0.5), x,
                560, 92, 190 + 37 * (i * 5 % 4), 26)
        for y in range(400, 540, 44):
            a.window(x + 26, y, 16, 22)
            a.window(x + 66, y, 16, 22)
    a.rect("6C4C54", 0, 552, 1280, 170)
    for x in (-20, 200, 880, 1100):
        a.rect("4C3038", x + 8, 590, 184, 130)
        for i in range(8):
            a.shape((RED, "F4E4C8")[i % 2], (x + 25 * i + 6, 540), (x + 25 * i + 31 - 6, 540),
                    (x + 25 * i + 25, 600),
                    (x + 25 * i + 20, 612, x + 25 * i + 5, 612, x + 25 * i, 600))
    for y, sag in ((84, 60), (150, 80)):
        a.line("3C2450", 2.5, (0, y), (320, y + sag, 960, y + sag, 1280, y))
        for i in range(1, 16):
            t = i / 16
            x, z = 1280 * (3 * t * (1 - t)**2 * 0.25 + 3 * t * t *
                           (1 - t) * 0.75 + t**3), y + 3 * t * (1 - t) * sag
            a.glow("FFB050", x, z + 14, 40, 0.55)
            a.oval((RED, "F0A030")[i % 2], x, z + 14, 11, 13)
            a.oval(LAMP, x - 3, z + 12, 4, 7)
    return darkened(a)


def stars():
    a = Builder(*SIZE)
    a.blend(720, (0, "10143C"), (0.6, "2C2C74"), (1, "6C50A0"))
    dice = random.Random(12)
    for i in range(46):  # a band of light
        x = 28 * i
        a.glow("8C78E0", x, 520 - 0.36 * x + dice.randint(-40, 40), dice.randint(60, 130), 0.12)
    for _ in range(420):
        x, y, r = dice.randint(0, 1280), dice.randint(0, 640), 0.6 + 1.5 * dice.random()**3
        a.oval("FFFFFF", x, y, r, r, alpha=0.5 + 0.5 * dice.random())
    for figure in (((40, 130), (110, 90), (150, 170), (90, 240),
                    (40, 130)), ((1130, 150), (1190, 210), (1250, 190), (1220, 280),
                                 (1170, 330)), ((60, 420), (120, 470), (100, 560)),
                   ((360, 40), (440, 24), (520, 50)), ((800, 30), (880, 52), (980, 26))):
        a.line("A8C0FF", 1.6, *figure, alpha=0.7)
        for x, y in figure:
            a.glow("A8D0FF", x, y, 18, 0.7)
            a.oval("FFFFFF", x, y, 3.4, 3.4)
    ridge(a, "2C2458", 690, 60, 3, 160)
    ridge(a, "1A1638", 715, 40, 8, 120)
    return darkened(a)
