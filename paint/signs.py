"""The signs that stand on icons: white, within 10 of the middle. The name of one is that of its function."""

from pen import GlassPen, dark

CREAM = "FFFBF0"


class Signs(GlassPen):
    def sign(self, name, x, y, scale=1.0, color=CREAM):
        self.placed(lambda: getattr(self, "sign_" + name)(color), x, y, scale)

    def flat(self, color, *points):
        self.shape(color, *points, cut=False)

    def sign_sword(self, k):
        self.placed(lambda: (self.flat(k, (-2, 4), (-2, -8), (0, -11), (2, -8), (2, 4)),
                             self.flat(k, (-5, 4), (5, 4), (5, 6.4), (-5, 6.4)),
                             self.flat(k, (-1.3, 6), (1.3, 6), (1.3, 11), (-1.3, 11))), turn=45)

    def sign_shield(self, k):
        self.flat(k, (0, -10), (8, -7), (8, 3, 5, 7, 0, 10), (-5, 7, -8, 3, -8, -7))

    def sign_plus(self, k):
        self.line(k, 5.4, (0, -6), (0, 6))
        self.line(k, 5.4, (-6, 0), (6, 0))

    def sign_bolt(self, k):
        self.flat(k, (3, -11), (-7, 2), (-1, 2), (-3, 11), (7, -2), (1, -2))

    def sign_star(self, k):
        self.star(k, 0, 0.6, 10.5, cut=False)

    def sign_spark(self, k):
        self.star(k, 0, 0, 11, 4, 0.3, cut=False)

    def sign_flame(self, k):
        self.flat(k, (1, -11), (3, -5, 8, -3, 8, 3), (8, 8, 4, 10, 0, 10), (-4, 10, -8, 8, -8, 2),
                  (-8, -1, -6, -3, -5, -5), (-4, -3, -3, -3, -2, -3), (-2, -6, -1, -9, 1, -11))

    def sign_frost(self, k):
        for turn in (0, 60, 120):
            self.placed(lambda: (self.line(k, 2.2, (0, -9.5), (0, 9.5)),
                                 self.line(k, 1.8, (-3, -8), (0, -5), (3, -8)),
                                 self.line(k, 1.8, (-3, 8), (0, 5), (3, 8))), turn=turn)

    def sign_up(self, k):
        self.flat(k, (0, -10), (9, 0), (3.6, 0), (3.6, 9), (-3.6, 9), (-3.6, 0), (-9, 0))

    def sign_drop(self, k):
        self.flat(k, (0, -10), (4, -4, 7, 0, 7, 4), (7, 8, 4, 10, 0, 10), (-4, 10, -7, 8, -7, 4),
                  (-7, 0, -4, -4, 0, -10))

    def sign_wing(self, k):
        self.twice(lambda: self.flat(k, (1.2, 6), (1.2, -1), (3, -6, 8, -5, 12.5, -10), (12, -3), (9, -3),
                                     (9.6, 1.4), (6.6, 1), (6.4, 5),
                                     (4, 4.4), (3, 8)))

    def sign_wave(self, k):
        for y in (-5, 1, 7):
            self.line(k, 2.6, (-9, y), (-6, y - 5, -3, y - 5, 0, y), (3, y + 4, 6, y + 4, 9, y - 1))

    def sign_mountain(self, k):
        self.flat(k, (-11, 8), (-3, -8), (1, -1), (4, -5), (11, 8))

    def sign_cloud(self, k):
        for x, y, r in ((-5, 2, 4.6), (0, -2, 6), (6, 2, 4.4)):
            self.oval(k, x, y, r, cut=False)
        self.rect(k, -5, 1, 11, 5.6, cut=False)

    def sign_sun(self, k):
        self.oval(k, 0, 0, 5, cut=False)
        for turn in range(0, 360, 45):
            self.placed(lambda: self.line(k, 2.2, (0, -8), (0, -10)), turn=turn)

    def sign_dawn(self, k):
        self.flat(k, (-7, 4), (-7, -5, 7, -5, 7, 4))
        self.line(k, 2.2, (-10, 7.5), (10, 7.5))
        for turn in (-60, -20, 20, 60):
            self.placed(lambda: self.line(k, 2.2, (0, -8), (0, -10)), y=2, turn=turn)

    def sign_loop(self, k):
        self.line(k, 3, (0, 0), (-4, -7, -10, -6, -10, 0), (-10, 6, -4, 7, 0, 0), (4, -7, 10, -6, 10, 0),
                  (10, 6, 4, 7, 0, 0))

    def sign_claw(self, k):
        for x in (-6, 0, 6):
            self.flat(k, (x + 3, -10), (x + 1, -3, x - 1, 4, x - 4, 10), (x - 3, 3, x - 2, -5, x + 3, -10))

    def sign_heart(self, k):
        self.flat(k, (0, 9), (-12, 0, -10, -9, -5, -9), (-2, -9, 0, -7, 0, -5), (0, -7, 2, -9, 5, -9),
                  (10, -9, 12, 0, 0, 9))

    def sign_wind(self, k):
        self.line(k, 2.6, (-10, -3), (3, -3), (8, -3, 7, -9, 3, -8))
        self.line(k, 2.6, (-8, 2), (6, 2), (11, 2, 10, 9, 5, 7.5))
        self.line(k, 2.6, (-10, 7), (-1, 7))

    def sign_tower(self, k):
        self.flat(k, (-8, 10), (-6, -4), (-8, -4), (-8, -10), (-4.6, -10), (-4.6, -7), (-1.7, -7),
                  (-1.7, -10), (1.7, -10),
                  (1.7, -7), (4.6, -7), (4.6, -10), (8, -10), (8, -4), (6, -4), (8, 10), (2.4, 10), (2.4, 4),
                  (-2.4, 4), (-2.4, 10))

    def sign_horns(self, k):
        self.twice(lambda: self.flat(k, (0, 10), (0, -2), (5, -2), (8, -4, 7, -8, 5, -11),
                                     (13, -7, 12, 1, 7, 3), (6, 7)))
        self.twice(lambda: self.flat(dark(k, 0.75), (1.5, 3), (5, 1), (4.5, 4)))

    def sign_crown(self, k):
        self.flat(k, (-9, 8), (-10, -6), (-4.5, 0), (0, -9), (4.5, 0), (10, -6), (9, 8))

    def sign_eye(self, k):
        self.line(k, 2.4, (-10, 0), (-5, -8, 5, -8, 10, 0), (5, 8, -5, 8, -10, 0))
        self.oval(k, 0, 0, 3.6, cut=False)

    def sign_book(self, k):
        self.twice(lambda: self.flat(k, (1, -6), (4, -8, 7, -8, 10, -7), (10, 6), (7, 5, 4, 5, 1, 7.5)))

    def sign_flag(self, k):
        self.line(k, 2.4, (-7, -10), (-7, 10))
        self.flat(k, (-6, -9), (0, -12, 3, -5, 10, -8), (10, 2), (3, 5, 0, -2, -6, 1))

    def sign_glass(self, k):
        self.flat(k, (-7, -10), (7, -10), (7, -7), (1.4, 0), (7, 7), (7, 10), (-7, 10), (-7, 7), (-1.4, 0),
                  (-7, -7))

    def sign_tree(self, k):
        for y in (-2, 3, 8):
            self.flat(k, (0, y - 9), (5 + y * 0.4, y), (-5 - y * 0.4, y))
        self.flat(k, (-1.4, 8), (1.4, 8), (1.4, 11), (-1.4, 11))

    def sign_brush(self, k):
        self.placed(lambda: (self.flat(k, (-1.6, 0), (1.6, 0), (2.2, -12), (-2.2, -12)),
                             self.flat(k, (-3, 1), (3, 1), (5, 6, 1, 8, 0, 12),
                                       (-1, 8, -5, 6, -3, 1))), turn=40)

    def sign_lens(self, k):
        self.ring(k, 2.6, 0, 0, 8)
        self.oval(k, 0, 0, 4, cut=False)

    def sign_bomb(self, k):
        self.oval(k, -1, 3, 7, cut=False)
        self.line(k, 2, (3, -3), (5, -8, 8, -8, 9, -6))

    def sign_rune(self, k):
        self.line(k, 2.6, (0, -9), (0, 9))
        self.line(k, 2.6, (-6, -7), (0, 0), (6, -7))

    def sign_temple(self, k):
        self.flat(k, (0, -10), (10, -4), (-10, -4))
        for x in (-7.6, -1.6, 4.4):
            self.rect(k, x, -2.6, 3.2, 8, cut=False)
        self.rect(k, -10, 6.6, 20, 3, cut=False)

    def sign_cog(self, k):
        for turn in range(0, 360, 45):
            self.placed(lambda: self.line(k, 3.4, (0, -6), (0, -8.6)), turn=turn)
        self.line(k, 4, (-5, 0), (-5, -7, 5, -7, 5, 0), (5, 7, -5, 7, -5, 0))

    def sign_shirt(self, k):
        self.twice(lambda: self.flat(k, (0, -6), (4, -9), (11, -4), (8, 1), (5.6, -0.6), (5.6, 9), (0, 9)))

    def sign_chest(self, k):
        self.flat(k, (-9, -1), (-9, -10, 9, -10, 9, -1), (2.4, -1), (2.4, 2), (-2.4, 2), (-2.4, -1))
        self.flat(k, (-9, 0.8), (-4, 0.8), (-4, 3.8), (4, 3.8), (4, 0.8), (9, 0.8), (9, 8), (-9, 8))

    def sign_back(self, k):
        self.line(k, 3, (-6, -4), (0, -11, 9, -6, 8, 1), (7, 8, -2, 10, -6, 5))
        self.flat(k, (-10, -9), (-9, 1), (-1, -3))

    def sign_lance(self, k):
        self.placed(lambda: (self.line(k, 2.2, (0, 11), (0, -2)),
                             self.flat(k, (0, -13), (4, -4), (0, 0), (-4, -4)),
                             self.line(k, 2, (-3.4, 2), (3.4, 2))), turn=45)

    def sign_dash(self, k):
        for x in (-8, -1, 6):
            self.line(k, 3.2, (x - 2, -7), (x + 4, 0), (x - 2, 7))

    def sign_sweep(self, k):
        self.flat(k, (-10, 6), (-9, -8, 6, -13, 11, -3), (4, -7, -5, -4, -10, 6))
        self.flat(k, (-6, 10), (-4, 0, 4, -3, 10, 3), (4, 1, -1, 4, -6, 10))

    def sign_vault(self, k):
        self.line(k, 3.4, (-9, 9), (2, 9, 6, 4, 6, -2))
        self.flat(k, (6, -11), (12, -1), (0, -1))

    def sign_burst(self, k):
        self.star(k, 0, 0, 11.5, 8, 0.45, cut=False)

    def sign_bullet(self, k):
        self.placed(lambda: (self.flat(k, (-4, 0), (-4, -8, 0, -11, 0, -11), (0, -11, 4, -8, 4, 0)),
                             self.rect(k, -4, 1.6, 8, 7, cut=False)), turn=50)

    def sign_fan(self, k):
        for turn in (-50, -25, 0, 25, 50):
            self.placed(lambda: self.line(k, 2.6, (0, -6), (0, -17)), y=9, turn=turn)
        self.oval(k, 0, 8, 2.6, cut=False)

    def sign_pierce(self, k):
        self.line(k, 2.6, (-11, 0), (4, 0))
        self.flat(k, (12, 0), (3, 5), (3, -5))
        self.line(k, 2.4, (-4, -9), (-1, -4))
        self.line(k, 2.4, (-4, 9), (-1, 4))

    def sign_rain(self, k):
        for x, y in ((-7, -1), (0, 3), (7, -1)):
            self.line(k, 2, (x, y - 10), (x, y))
            self.flat(k, (x, y + 7), (x - 3, y), (x + 3, y))

    def sign_shard(self, k):
        self.placed(lambda: (self.flat(k, (0, -13), (4, -3), (0, 12), (-4, -3)),
                             self.flat(k, (6, -4), (8, 1), (6, 9), (4, 1)),
                             self.flat(k, (-6, -4), (-4, 1), (-6, 9), (-8, 1))), turn=45)

    def sign_leap(self, k):
        self.line(k, 3.2, (-10, 7), (-8, -6, 2, -8, 6, -2))
        self.flat(k, (11, 6), (0, 2), (9, -6))

    def sign_thorn(self, k):
        for x, top in ((-7, -4), (0, -11), (7, -6)):
            self.flat(k, (x - 3.4, 9), (x - 2, top + 5, x, top + 2, x + 2, top),
                      (x + 2, top + 7, x + 3, 4, x + 3.4, 9))

    def sign_chain(self, k):
        for x in (-6, 6):
            self.placed(lambda: self.line(k, 2.8, (-5, 0), (-5, -6, 5, -6, 5, 0), (5, 6, -5, 6, -5, 0)), x,
                        x * 0.6, turn=30)

    def sign_ring(self, k):
        self.line(k, 2.8, (-8, 0), (-8, -11, 8, -11, 8, 0), (8, 11, -8, 11, -8, 0))
        self.oval(k, 0, 0, 3, cut=False)

    def sign_note(self, k):
        self.line(k, 2.2, (-3, 6), (-3, -8), (7, -10), (7, 4))
        self.oval(k, -5.6, 7, 3.6, 2.8, cut=False)
        self.oval(k, 4.4, 5, 3.6, 2.8, cut=False)

    def sign_blades(self, k):
        self.twice(lambda: self.sign_sword(k))

    def sign_moon(self, k):
        self.flat(k, (3, -11), (-14, -10, -14, 10, 3, 11), (-5, 6, -5, -6, 3, -11))
        self.star(k, 6, -3, 4.6, 4, 0.3, cut=False)

    def sign_whirl(self, k):
        for turn in range(0, 360, 90):
            self.placed(lambda: self.flat(k, (0, 0), (-3, -7, 2, -12, 9, -9), (4, -8, 2, -5, 0, 0)),
                        turn=turn)

    def sign_skull(self, k):
        self.flat(k, (0, -10), (10, -10, 11, 1, 5, 4), (5, 9), (-5, 9), (-5, 4), (-11, 1, -10, -10, 0, -10))
        self.twice(lambda: self.oval(dark(k, 0.75), 3.8, -1.6, 2.4, cut=False))

    def sign_fist(self, k):
        for x in (-7.4, -2.6, 2.2, 7):
            self.line(k, 4, (x, -5), (x, 0))
        self.flat(k, (-9.4, 1), (9, 1), (9, 5, 6, 8, 5, 10), (-5, 10), (-6, 8, -9.4, 5, -9.4, 1))

    def sign_hand(self, k):
        for x, top in ((-6, -6), (-2, -10), (2, -10), (6, -7)):
            self.line(k, 2.8, (x * 0.8, 3), (x, top))
        self.line(k, 2.8, (-4, 7), (-10, 1))
        self.oval(k, 0, 5, 5.6, cut=False)

    def sign_quake(self, k):
        self.flat(k, (-2, -12), (4, -12), (4, -5), (8, -5), (1, 2), (-6, -5), (-2, -5))
        self.line(k, 2.6, (-11, 7), (-6, 7), (-3, 3), (1, 10), (5, 6), (11, 7))

    def sign_comet(self, k):
        self.star(k, -4, 4, 7.6, cut=False)
        for x, y in ((-1, -5), (3, -2), (6, 3)):
            self.line(k, 2, (x, y), (x + 5, y - 5))

    def sign_staff(self, k):
        self.placed(lambda: (self.line(k, 2.6, (0, 12), (0, -2)), self.star(k, 0, -7, 6, 4, 0.5, cut=False),
                             self.line(k, 2, (-6, -8), (-6, -1, 6, -1, 6, -8))), turn=35)

    def sign_dart(self, k):
        self.star(k, 0, 0, 12, 4, 0.36, cut=False)
        self.oval(dark(k, 0.75), 0, 0, 2, cut=False)

    def sign_sight(self, k):
        self.line(k, 2.4, (-7, 0), (-7, -9.4, 7, -9.4, 7, 0), (7, 9.4, -7, 9.4, -7, 0))
        for turn in range(0, 360, 90):
            self.placed(lambda: self.line(k, 2.4, (0, -5), (0, -11)), turn=turn)

    def sign_anchor(self, k):
        self.line(k, 2.6, (0, -5), (0, 9))
        self.line(k, 2.6, (-9, 2), (-7, 12, 7, 12, 9, 2))
        self.oval(k, 0, -8, 3.4, cut=False)
        self.line(k, 2.2, (-4, -2), (4, -2))

    def sign_what(self, k):
        self.line(k, 3.4, (-5, -5), (-5, -12, 6, -11, 5, -4), (4, 0, 0, 0, 0, 4))
        self.oval(k, 0, 9, 2, cut=False)
