"""What icons show. The name of a shape is that of its function; `a` is its colour, `b` the second one."""

import cairo

from pen import INK, PICTURES, dark, light
from signs import CREAM, Signs


class Things(Signs):
    """Within 40 of the middle."""

    def __init__(self, size):
        super().__init__(size, size)
        self.c.scale(size / 80, size / 80)
        self.c.translate(40, 40)

    def hoop(self, color, x, y, w, h, width):
        self.ring(dark(color), width, x, y, w, h)
        self.ring(light(color), width * 0.45, x, y, w, h)

    # What is used up

    def glass(self, a, b, wide, tall, neck):
        self.shape(light(a, 0.75), (-neck, -tall), (neck, -tall), (neck, -tall * 0.35),
                   (wide, 0, wide + 2, tall, wide * 0.6, tall),
                   (-wide * 0.6, tall), (-wide - 2, tall, -wide, 0, -neck, -tall * 0.35))
        self.shape(a, (-wide * 0.86, tall * 0.3), (wide * 0.86, tall * 0.3),
                   (wide + 1, tall * 0.9, wide * 0.6, tall * 0.92, wide * 0.5, tall * 0.92),
                   (-wide * 0.5, tall * 0.92), (-wide * 0.6, tall * 0.92, -wide - 1, tall * 0.9, -wide * 0.86,
                                                tall * 0.3))
        self.rect(b, -neck - 2, -tall - 5, 2 * neck + 4, 7)
        self.oval(CREAM, -wide * 0.35, tall * 0.5, 2.4, cut=False)

    def draw_vial(self, a, b): self.glass(a, b, 12, 20, 5)
    def draw_flask(self, a, b): self.glass(a, b, 20, 25, 6)

    def draw_jug(self, a, b):
        self.hoop(b, 20, 0, 10, 12, 5)
        self.glass(a, b, 26, 28, 10)

    def draw_tank(self, a, b):
        self.shape(a, (-20, -22), (20, -22), (25, -22, 25, 26, 20, 26), (-20, 26),
                   (-25, 26, -25, -22, -20, -22))
        for y in (-25, 20):
            self.rect(b, -25, y, 50, 9)
        self.sign_bolt(CREAM)

    def draw_resin(self, a, b):
        self.line(b, 9, (-26, -24), (26, -18))
        self.shape(a, (-8, -20), (10, -18), (12, -4, 22, 4, 18, 18), (12, 30, -12, 30, -16, 16),
                   (-18, 4, -8, -4, -8, -20))
        self.oval(CREAM, -6, 10, 3, 5, cut=False)

    def draw_dew(self, a, b):
        self.shape(a, (-28, 22), (-30, -10, 0, -28, 28, -24), (26, 4, 6, 28, -28, 22))
        self.line(dark(a), 2, (-28, 22), (0, 2), (20, -17))
        self.placed(lambda: self.shape(b, (0, -16), (6, -6, 11, 0, 11, 5), (11, 15, -11, 15, -11, 5),
                                       (-11, 0, -6, -6, 0, -16)), 8, 14)

    def draw_essence(self, a, b):
        self.shape(dark(a, 0.2), (0, -32), (10, -12, 24, -4, 24, 10), (24, 34, -24, 34, -24, 10),
                   (-24, -4, -10, -12, 0, -32))
        self.shape(light(a, 0.3), (2, -14), (6, -4, 14, 2, 14, 11), (14, 25, -14, 25, -14, 11),
                   (-12, 2, -2, 0, 2, -14))

    def draw_ticket(self, a, b):
        self.placed(lambda: (self.shape(a, (-30, -15), (30, -15), (30, -5), (24, -5, 24, 5, 30, 5), (30, 15),
                                        (-30, 15), (-30, 5),
                                        (-24, 5, -24, -5, -30, -5)),
                             [self.rect(dark(a), 12, y, 2, 4, cut=False) for y in (-12, -5, 2, 9)],
                             self.star(b, -6, 0, 11)), turn=-18)

    # What holds something

    def draw_chest(self, a, b):
        self.rect(a, -28, -4, 56, 28)
        self.shape(light(a, 0.15), (-28, -6), (-28, -28, -20, -26, 0, -26), (20, -26, 28, -28, 28, -6))
        for x in (-22, 15):
            self.rect(b, x, -24, 7, 48)
        self.rect(dark(a, 0.6), -28, -7, 56, 3, cut=False)
        self.shape(b, (-7, -10), (7, -10), (7, 3), (0, 8), (-7, 3))
        self.oval(INK, 0, -3, 2.4, cut=False)

    def draw_hoard(self, a, b):
        self.shape(dark(a, 0.3), (-28, -8), (-24, -30), (24, -30), (28, -8))
        for x, y in ((-16, -8), (-5, -13), (7, -11), (17, -7), (0, -5)):
            self.oval(b, x, y, 8)
        self.draw_crate(a, b, top=-2)

    def draw_crate(self, a, b, top=-20):
        self.rect(a, -28, top, 56, 26 - top)
        for y in (top, 21):
            self.rect(b, -30, y - 2, 60, 7)
        for x in (-30, 23):
            self.rect(b, x, top, 7, 26 - top)

    def draw_gift(self, a, b):
        self.rect(a, -24, -8, 48, 34)
        self.rect(light(a, 0.15), -28, -16, 56, 11)
        self.rect(b, -5, -16, 10, 42)
        self.twice(lambda: self.shape(b, (0, -16), (4, -32, 20, -34, 20, -24), (20, -16, 8, -16, 0, -16)))

    def draw_pack(self, a, b):
        self.hoop(dark(a), 0, -22, 8, 8, 4)
        self.shape(a, (-24, 26), (-28, -4, -22, -24, 0, -24), (22, -24, 28, -4, 24, 26))
        self.shape(dark(a, 0.2), (-24, -6), (24, -6), (22, 8, -22, 8, -24, -6))
        self.rect(b, -14, 9, 28, 15)
        self.rect(b, -3, -2, 6, 10)

    def draw_bundle(self, a, b):
        self.shape(a, (-26, 24), (-32, 0, -14, -8, -6, -12), (6, -12), (14, -8, 32, 0, 26, 24),
                   (14, 29, -14, 29, -26, 24))
        self.twice(lambda: self.shape(a, (0, -11), (6, -26, 16, -28, 18, -20), (14, -12, 8, -11, 0, -11)))
        self.line(b, 5, (-8, -11), (8, -11))

    def draw_satchel(self, a, b):
        self.line(dark(a), 4, (-20, -6), (-16, -34, 16, -34, 20, -6))
        self.rect(a, -25, -8, 50, 32)
        self.shape(light(a, 0.15), (-27, -10), (27, -10), (25, 8), (0, 14), (-25, 8))
        self.rect(b, -5, 6, 10, 11)

    def purse(self, a, b, size, coins):
        self.placed(lambda: self.draw_bundle(a, b), 0, 3, size)
        self.oval(b, 0, 9 * size + 3, 9 * size)
        self.line(dark(b), 2.4 * size, (0, 5 * size + 3), (0, 13 * size + 3))
        for x, y in coins:
            self.oval(b, x, y, 8, 6)

    def draw_purse(self, a, b): self.purse(a, b, 0.72, ())
    def draw_bag(self, a, b): self.purse(a, b, 0.95, ())
    def draw_sack(self, a, b): self.purse(a, b, 1.0, ((-22, 26), (-10, 29), (20, 27), (27, 22)))

    def draw_pouch(self, a, b):
        self.draw_bundle(a, b)
        for x, y, size in ((-20, -22, 6), (0, -32, 5), (23, -22, 6)):
            self.star(b, x, y, size, 4, 0.35)

    # Materials

    def draw_logs(self, a, b):
        for x, y in ((-14, 13), (14, 13), (0, -11)):
            self.oval(dark(a, 0.3), x, y, 14.5)
            self.oval(b, x, y, 11)
            self.hoop(a, x, y, 5.5, 5.5, 1.8)

    def draw_blocks(self, a, b):
        for x, y in ((-29, 4), (1, 4), (-14, -20)):
            self.rect(a, x, y, 28, 22)

    def ingot(self, a, x, y):
        self.shape(light(a, 0.35), (x - 10, y - 8), (x + 14, y - 8), (x + 18, y), (x - 14, y), cut=False)
        self.shape(a, (x - 14, y), (x + 18, y), (x + 18, y + 11), (x - 14, y + 11))

    def draw_ingots(self, a, b):
        for x, y in ((-17, 11), (15, 11), (-1, -12)):
            self.ingot(a, x, y)

    def draw_hide(self, a, b):
        self.twice(lambda: self.shape(a, (0, -26), (8, -26), (18, -32), (28, -22), (20, -12), (20, 8),
                                      (30, 20), (20, 28), (10, 20), (0, 26)))
        self.line(b, 2.4, (-12, -14), (12, -14), (12, 10), (-12, 10), closed=True)

    def draw_rope(self, a, b):
        for size in (25, 17, 9):
            self.hoop(a, 0, -2, size, size * 0.9, 8)
        self.line(a, 7, (18, 16), (26, 26))

    def draw_pane(self, a, b):
        self.placed(lambda: (self.rect(a, -22, -25, 44, 50), self.line(CREAM, 4, (-12, 4), (8, -16)),
                             self.line(CREAM, 3, (-8, 14), (13, -7))), turn=8)

    def draw_gear(self, a, b):
        for turn in range(0, 360, 45):
            self.placed(lambda: self.rect(a, -6, -31, 12, 14), turn=turn)
        self.oval(a, 0, 0, 23)
        self.oval(b, 0, 0, 10)

    def prism(self, a, x, y, w, h, turn=0.0):
        self.placed(lambda: (self.shape(light(a, 0.45), (0, -h), (-w, -h * 0.5), (-w, h * 0.6), (0, h),
                                        cut=False),
                             self.shape(dark(a, 0.15), (0, -h), (w, -h * 0.5), (w, h * 0.6), (0, h),
                                        cut=False),
                             self.shape(a, (0, -h), (w * 0.45, -h * 0.4), (w * 0.2, h * 0.7),
                                        (-w * 0.45, -h * 0.3), cut=False)),
                    x, y, turn=turn)

    def draw_crystal(self, a, b): self.prism(a, 0, 0, 15, 32)

    def draw_crystals(self, a, b):
        self.prism(a, -16, 8, 9, 21, -24)
        self.prism(a, 16, 10, 8, 18, 26)
        self.prism(a, 0, -2, 11, 30)

    def draw_splinters(self, a, b):
        for x, y, h, turn in ((-16, 12, 13, -40), (14, 14, 12, 50), (-6, -14, 15, 20), (18, -12, 10, -15),
                              (0, 6, 9, 80)):
            self.prism(a, x, y, 6, h, turn)

    def draw_nugget(self, a, b):
        self.shape(a, (-28, 14), (-20, -10), (-4, -24), (16, -20), (29, 2), (22, 22), (-14, 24))
        self.shape(light(a, 0.6), (-14, -6), (-2, -18), (10, -14), (2, -2), cut=False)
        self.shape(dark(a, 0.15), (2, -2), (22, 2), (14, 18), (-6, 14), cut=False)

    def draw_ore(self, a, b):
        self.draw_nugget(b, a)
        self.prism(a, -8, -2, 7, 16, -18)
        self.prism(a, 11, 2, 6, 13, 22)

    def draw_pebble(self, a, b):
        self.oval(a, 0, 4, 27, 21)
        self.oval(light(a, 0.7), -9, -4, 8, 4.5, cut=False)

    def draw_fang(self, a, b):
        self.shape(a, (-22, -24), (-2, -30), (18, -12, 22, 10, 22, 30), (2, 20, -16, 4, -22, -24))
        self.shape(b, (-26, -20), (0, -34), (4, -24), (-22, -11))

    def draw_casings(self, a, b):
        for x, turn in ((-16, -14), (16, 16), (0, 0)):
            self.placed(lambda: (self.rect(a, -7, -18, 14, 38), self.rect(dark(a), -9, 18, 18, 6),
                                 self.oval(dark(a, 0.6), 0, -18, 7, 3, cut=False)),
                        x, 2, turn=turn)

    def draw_keg(self, a, b):
        self.shape(a, (-18, -25), (18, -25), (30, -10, 30, 12, 18, 27), (-18, 27),
                   (-30, 12, -30, -10, -18, -25))
        for y, w in ((-17, 23), (14, 25)):
            self.rect(b, -w, y, 2 * w, 5)

    def draw_primer(self, a, b):
        self.oval(b, 0, 0, 28)
        self.oval(a, 0, 0, 20)
        self.star(CREAM, 0, 0, 13, 4, 0.32)

    def draw_rosette(self, a, b):
        self.twice(lambda: self.shape(dark(a, 0.2), (2, 6), (14, 4), (20, 32), (11, 26), (4, 32)))
        self.star(a, 0, -6, 26, 12, 0.82)
        self.oval(b, 0, -6, 14)

    def draw_dustpile(self, a, b):
        self.shape(a, (-30, 24), (-16, 8, -8, -8, 0, -10), (8, -8, 16, 8, 30, 24))
        for x, y, size in ((-16, -12, 6), (2, -24, 8), (18, -10, 5)):
            self.star(b, x, y, size, 4, 0.35)

    # Companions

    def portrait(self, x, y, size, *edge):
        """Of the companion with this icon's number, cut out along an edge."""
        face = cairo.ImageSurface.create_from_png(str(PICTURES / f"portrait/{self.number}.png"))
        self.c.save()
        self.trace(edge)
        self.c.clip()
        self.placed(lambda: (self.c.set_source_surface(face, -48, -48), self.c.paint()), x, y, size / 96)
        self.c.restore()

    def draw_card(self, a, b):
        self.rect(CREAM, -27, -36, 54, 72, cut=False)
        self.rect(a, -23, -32, 46, 64)
        self.portrait(0, -2, 78, (-23, -32), (23, -32), (23, 32), (-23, 32))

    def draw_piece(self, a, b):
        edge = ((-26, -22), (-7, -22), (-12, -36, 12, -36, 7, -22), (26, -22), (26, -5), (14, -10, 14, 14, 26, 9),
                (26, 30), (-26, 30), (-26, 9), (-39, 14, -39, -10, -26, -5))
        self.shape(a, *edge)
        self.portrait(-1, 4, 72, *edge)
        self.line(a, 3, *edge, closed=True)

    def draw_bracer(self, a, b):
        self.placed(lambda: (self.shape(a, (-20, -28), (20, -28), (14, 28), (-14, 28)),
                             self.rect(b, -21, -30, 42, 8),
                             self.rect(b, -15, 22, 30, 7), self.shape(light(a, 0.6), (0, -14), (8, -2),
                                                                     (0, 12), (-8, -2), cut=False)), turn=18)

    def draw_armour(self, a, b):
        self.twice(lambda: self.shape(dark(a, 0.2), (12, -28), (32, -24), (32, -8), (22, -6)))
        self.shape(a, (-20, -28), (-8, -28), (-6, -20, 6, -20, 8, -28), (20, -28), (24, 0), (16, 28),
                   (-16, 28), (-24, 0))
        self.line(b, 3, (0, -18), (0, 26))
        self.line(b, 3, (-20, 4), (0, 10), (20, 4))

    def draw_boots(self, a, b):
        self.shape(a, (-18, -30), (8, -30), (8, 6), (28, 12, 28, 16, 28, 24), (-20, 24))
        self.rect(b, -21, -32, 32, 9)
        self.rect(dark(a, 0.6), -21, 23, 50, 5, cut=False)

    def draw_medal(self, a, b):
        self.twice(lambda: self.shape(a, (0, -12), (6, -34), (20, -34), (8, -4)))
        self.oval(b, 0, 8, 22)
        self.oval(dark(b, 0.2), 0, 8, 16)

    def draw_notes(self, a, b):
        self.placed(lambda: (self.rect(CREAM, -20, -26, 40, 52),
                             [self.line(a, 3, (-13, y), (12 - y % 7, y)) for y in (-14, -5, 4, 13)]), turn=-8)

    def draw_book(self, a, b):
        self.rect(dark(a), -23, -28, 46, 56)
        self.rect(CREAM, -18, 20, 41, 6, cut=False)
        self.rect(a, -19, -28, 42, 48)
        self.star(b, 2, -5, 12)

    def draw_tomes(self, a, b):
        for y, w, color in ((14, 29, a), (-2, 25, b), (-18, 28, dark(a, 0.1))):
            self.rect(color, -w, y, 2 * w, 14)
            self.rect(CREAM, -w + 8, y + 4, 2 * w - 8, 6, cut=False)
        self.prism(b, 0, -22, 5, 8)

    # What is worn

    def draw_coat(self, a, b):
        self.twice(lambda: self.shape(dark(a, 0.12), (8, -26), (20, -24), (32, 6), (22, 10), (14, -6)))
        self.shape(a, (-16, -27), (16, -27), (17, 0), (22, 29), (-22, 29), (-17, 0))
        self.shape(b, (-9, -28), (9, -28), (0, -10), cut=False)
        self.rect(b, -18, 0, 36, 6, cut=False)

    def draw_gown(self, a, b):
        self.shape(a, (-12, -30), (-5, -22, 5, -22, 12, -30), (12, -8), (26, 18, 30, 24, 30, 30), (-30, 30),
                   (-30, 24, -26, 18, -12, -8))
        self.rect(b, -12, -11, 24, 6, cut=False)
        for x, y in ((-8, 8), (9, 14), (-14, 22)):
            self.star(b, x, y, 5, 4, 0.35)

    def draw_cape(self, a, b):
        self.shape(dark(a, 0.55), (-12, -14), (12, -14), (16, 26), (-16, 26), cut=False)  # its lining
        self.twice(lambda: self.shape(a, (1, -12), (15, -16), (24, -4, 32, 14, 33, 28), (24, 32), (13, 27)))
        self.shape(light(a, 0.15), (-17, -10), (-24, -40, 24, -40, 17, -10), (6, -4, -6, -4, -17, -10))  # the hood
        self.oval(dark(a, 0.55), 0, -19, 10, 9, cut=False)
        self.star(b, 0, -7, 6.5, 4, 0.6)

    def draw_uniform(self, a, b):
        self.draw_coat(a, b)
        self.line(b, 2.6, (0, -10), (0, 28))
        self.twice(lambda: (self.rect(b, 12, -29, 13, 6), self.oval(b, 7, 14, 2.2, cut=False)))

    def draw_robe(self, a, b):
        self.twice(lambda: self.shape(dark(a, 0.15), (6, -28), (33, -20), (33, 10), (14, 6)))
        self.shape(a, (-14, -28), (14, -28), (19, 30), (-19, 30))
        self.line(b, 4, (-10, -28), (5, -4))
        self.line(b, 4, (10, -28), (-5, -4))
        self.rect(b, -17, 0, 34, 9)

    def draw_roll(self, a, b):
        """Of cloth, with its end hanging down."""
        self.shape(dark(a, 0.1), (-20, -10), (24, -10), (24, 26), (16, 20, 10, 32, 2, 26),
                   (-6, 20, -12, 32, -20, 26))
        self.rect(a, -26, -26, 52, 20)
        self.rect(b, -4, -26, 8, 20, cut=False)  # a ribbon
        for x in (-26, 26):
            self.oval(light(a, 0.55), x, -16, 5, 10, cut=False)
            self.oval(dark(a), x, -16, 2, 4, cut=False)

    # Weapons

    def blade(self, a, b, guard, wide=6.0):
        self.placed(lambda: (self.shape(light(a, 0.5), (0, -39), (-wide, -30), (-6, 12), (0, 12), cut=False),
                             self.shape(a, (0, -39), (wide, -30), (6, 12), (0, 12), cut=False),
                             self.rect(dark(b, 0.4), -3, 16, 6, 16), self.oval(b, 0, 34, 5),
                             guard()), -2, 2, turn=42)

    def draw_sword(self, a, b): self.blade(a, b, lambda: self.rect(b, -13, 11, 26, 6))

    def draw_guardsword(self, a, b):
        self.blade(a, b, lambda: self.shape(b, (-18, 4), (-8, 12), (8, 12), (18, 4), (14, 18), (-14, 18)),
                   9.5)

    def draw_finesword(self, a, b):
        self.blade(a, b, lambda: (self.twice(lambda: self.shape(b, (0, 8), (10, 10), (17, 3), (19, 12),
                                                                (8, 19), (0, 20))),
                                  self.line(CREAM, 2, (0, -24), (0, 4)), self.oval(a, 0, 13, 5)), 4.5)

    def draw_coresword(self, a, b):
        self.blade(a, b, lambda: (self.twice(lambda: self.shape(dark(a, 0.2), (5, -20), (12, -24), (9, -12),
                                                                (5, -8))),
                                  self.twice(lambda: self.shape(dark(a, 0.2), (5, -6), (13, -11), (10, 1),
                                                                (5, 5))),
                                  self.twice(lambda: self.shape(b, (0, 8), (22, 0), (16, 18), (0, 19))),
                                  self.oval(CREAM, 0, 12, 5)))

    def draw_smg(self, a, b):
        self.placed(lambda: (self.rect(dark(a), 14, -11, 20, 6), self.rect(a, -24, -16, 42, 15),
                             self.rect(b, -4, -2, 10, 24),
                             self.shape(dark(a), (-20, -2), (-10, -2), (-14, 18), (-24, 18)),
                             self.rect(b, -14, -21, 14, 5)), turn=-14)

    def draw_cannon(self, a, b):
        self.placed(lambda: (self.shape(dark(a), (-6, 5), (5, 5), (1, 24), (-9, 24)),
                             self.rect(dark(a), -12, -23, 17, 9),
                             self.shape(a, (-26, -15), (26, -15), (26, 7), (-26, 7)),
                             self.rect(b, -16, -16, 6, 24),
                             self.shape(b, (-24, -12), (-35, -18), (-35, 10), (-24, 4)),
                             self.oval(b, 27, -4, 8, 14),
                             self.oval(INK, 28, -4, 4.5, 9, cut=False)), turn=-20)

    def bullet(self, a, b, x, y, w, h):
        self.shape(a, (x - w, y), (x - w, y - h * 0.6, x, y - h, x, y - h),
                   (x, y - h, x + w, y - h * 0.6, x + w, y))
        self.rect(b, x - w, y, 2 * w, h)

    def draw_magazine(self, a, b):
        self.placed(lambda: (self.bullet(b, b, -5, -20, 5, 12), self.bullet(b, b, 6, -20, 5, 12),
                             self.rect(a, -17, -20, 34, 46),
                             self.rect(dark(a), -20, 23, 40, 8), self.rect(INK, -8, -12, 16, 30, cut=False),
                             [self.oval(b, 0, y, 6.6, 3.6) for y in (-7, 1, 9)]), turn=10)

    def draw_clip(self, a, b):
        self.bullet(b, b, -5, -22, 5, 10)
        self.shape(a, (-15, -20), (5, -20), (6, 0, 12, 14, 22, 24), (6, 33), (-8, 18, -14, 4, -15, -20))
        for x, y in ((-8, -6), (-5, 6), (3, 17)):
            self.line(dark(a), 2.4, (x, y), (x + 10, y - 3))

    def draw_shells(self, a, b):
        for x in (-17, 17):
            self.bullet(a, b, x, 2, 8, 22)
        self.bullet(a, b, 0, 0, 10, 28)

    def draw_hex(self, a, b):
        """A rune has no frame, so it is one."""
        for size, color in ((37, a), (31, dark(a, 0.5))):
            self.star(color, 0, 0, size, 3, 1)

    def draw_riddle(self, a, b): self.draw_hex(a, b)

    # What heroes wear

    def draw_core(self, a, b):
        self.star(dark(a, 0.2), 0, 0, 34, 8, 0.72)
        self.oval(a, 0, 0, 21)

    def draw_orbit(self, a, b):
        self.hoop(a, 0, 0, 27, 27, 11)
        for turn in (45, 135, 225, 315):
            self.placed(lambda: self.prism(b, 0, -28, 5, 8), turn=turn)

    def draw_mail(self, a, b):
        self.twice(lambda: self.shape(dark(a, 0.25), (10, -28), (34, -22), (34, -6), (22, -4)))
        self.shape(a, (-20, -30), (-8, -24), (8, -24), (20, -30), (24, 2), (0, 33), (-24, 2))

    def draw_ward(self, a, b):
        edge = ((0, -34), (28, -25), (28, 8, 18, 24, 0, 34), (-18, 24, -28, 8, -28, -25))
        self.shape(b, *edge)
        self.placed(lambda: self.shape(a, *edge), scale=0.8)

    def bone(self, a, points, width=9):
        self.line(dark(a, 0.2), width, *points)
        self.line(light(a, 0.3), width * 0.45, *points)

    def draw_skull(self, a, b):
        self.shape(a, (0, -32), (24, -32, 30, -8, 22, 6), (14, 10), (12, 26), (-12, 26), (-14, 10), (-22, 6),
                   (-30, -8, -24, -32, 0, -32))
        self.twice(lambda: self.oval(b, 10, -4, 6.5, 7.5, cut=False))
        self.shape(dark(a, 0.7), (0, 4), (3.5, 11), (-3.5, 11), cut=False)
        for x in (-5, 0, 5):
            self.line(dark(a, 0.6), 1.8, (x, 17), (x, 25))

    def draw_ribs(self, a, b):
        self.bone(a, ((0, -30), (0, 30)), 10)
        for y, w in ((-18, 24), (-4, 28), (10, 24)):
            self.twice(lambda: self.bone(a, ((0, y), (w, y - 8, w + 4, y + 8, w * 0.5, y + 14)), 7))
        self.prism(b, 0, -6, 7, 10)

    def joint(self, a, b, x, y):
        self.oval(a, x, y, 8)
        self.oval(b, x, y, 3.5, cut=False)

    def draw_arm(self, a, b):
        self.bone(a, ((-24, -24), (8, -10)), 13)
        self.bone(a, ((8, -10), (20, 26)), 11)
        for x, y in ((-24, -24), (8, -10), (20, 26)):
            self.joint(a, b, x, y)

    def draw_hand(self, a, b):
        for x, y, top in ((-16, -10, -18), (-6, -14, -30), (5, -14, -32), (16, -10, -24)):
            self.bone(a, ((x * 0.7, 6), (x, y), (x * 1.15, top)), 7)
        self.bone(a, ((-8, 16), (-27, 2)), 7)
        self.oval(a, 0, 12, 15, 13)
        self.bone(a, ((0, 24), (0, 33)), 12)
        self.oval(b, 0, 11, 5, cut=False)

    def draw_leg(self, a, b):
        self.bone(a, ((-10, -30), (8, 0)), 14)
        self.bone(a, ((8, 0), (-6, 30)), 11)
        for x, y in ((-10, -29), (8, 0), (-6, 30)):
            self.joint(a, b, x, y)

    def draw_foot(self, a, b):
        self.bone(a, ((-14, -30), (-14, 8)), 13)
        for y in (12, 18, 24):
            self.bone(a, ((-14, 12), (4, 6, 16, y - 4, 29, y + 2)), 7)
        self.oval(a, -15, 17, 11)
        self.joint(a, b, -14, 4)

    def draw_prism(self, a, b):
        self.shape(b, (0, -36), (20, -12), (14, 28), (-14, 28), (-20, -12))
        self.prism(a, 0, -2, 13, 27)

    def draw_band(self, a, b):
        self.hoop(a, 0, 10, 20, 20, 9)
        self.shape(b, (-12, -22), (-6, -32), (6, -32), (12, -22), (0, -8))

    def draw_necklace(self, a, b):
        self.line(a, 5, (-24, -30), (-22, -2, -8, 6, 0, 8), (8, 6, 22, -2, 24, -30))
        self.oval(a, 0, 15, 14, 16)
        self.oval(b, 0, 16, 8, 10)

    def draw_amulet(self, a, b):
        self.line(dark(a), 4, (-14, -34), (0, -20), (14, -34))
        self.star(a, 0, 6, 27, 6, 0.8)
        self.star(b, 0, 6, 17, 4, 0.4)

    def gem(self, a, x, y, size):
        self.placed(lambda: (self.shape(a, (-12, -10), (12, -10), (20, 0), (0, 20), (-20, 0)),
                             self.shape(light(a, 0.6), (-12, -10), (0, -10), (-8, 0), (-20, 0), cut=False),
                             self.shape(light(a, 0.25), (-8, 0), (8, 0), (0, 20), cut=False)), x, y, size)

    def draw_gem(self, a, b): self.gem(a, 0, -6, 1.5)

    def draw_gems(self, a, b):
        self.gem(a, -13, 8, 0.9)
        self.gem(a, 14, -8, 0.9)

    def draw_jewels(self, a, b):
        self.gem(a, -15, 13, 0.85)
        self.gem(a, 16, 13, 0.85)
        self.gem(a, 0, -13, 1)

    def draw_machine(self, a, b):
        self.draw_gear(b, a)
        self.oval(a, 0, 0, 17)

    # Papers and honours

    def draw_scroll(self, a, b):
        self.rect(CREAM, -20, -24, 40, 48)
        for y in (-28, 28):
            self.line(a, 11, (-24, y), (24, y))
            self.line(light(a), 3, (-22, y - 2), (22, y - 2))

    def draw_voucher(self, a, b):
        self.rect(CREAM, -27, -28, 54, 42)
        for y in (-20, -12, -4):
            self.line(dark(CREAM, 0.35), 2.4, (-20, y), (14, y))
        self.twice(lambda: self.shape(dark(a, 0.3), (2, 14), (12, 12), (15, 34), (8, 29)))
        self.star(a, 0, 10, 17, 10, 0.84)
        self.star(light(a, 0.7), 0, 10, 9)

    def draw_laurel(self, a, b):
        self.oval(dark(b, 0.2), 0, -2, 22)
        for i in range(6):
            leaf = lambda: self.placed(lambda: self.oval(a, 0, 0, 4.6, 9), 0, -27, turn=60)
            self.twice(lambda: self.placed(leaf, 0, -2, turn=150 - 26 * i))

    def draw_token(self, a, b):
        self.oval(CREAM, 0, 0, 32, cut=False)
        self.oval(a, 0, 0, 27)

    def draw_skill(self, a, b):
        self.oval(light(a), 0, 0, 37.5, cut=False)
        self.oval(dark(a, 0.2), 0, 0, 34)

    def draw_final(self, a, b):
        self.star(b, 0, 0, 38.5, 12, 0.86)
        self.oval(dark(a, 0.2), 0, 0, 30)

    def draw_coin(self, a, b):
        self.oval(a, 0, 0, 32)
        self.oval(dark(a, 0.25), 0, 0, 25)
        self.star(light(a, 0.5), 0, 0, 18, 4, 0.72)
