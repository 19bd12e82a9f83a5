"""What stands in landscapes. The sun is at the left: fronts are light, sides to the right dark."""

from pen import INK, Pen, dark, light

WALL, TIMBER, STONE, BRICK, GOLD, LAMP = "F0DDBC", "7A5036", "A9A7B4", "B4705A", "EFB93C", "FFE08A"
RED, BLUE, VIOLET, TEAL, GREEN = "C4523E", "3F74B4", "6B56A8", "2F8C88", "5F9A4E"


class Builder(Pen):
    """x, y is the lower left corner of a front, or the middle of what has none; d is how deep it goes."""

    def box(self, color, x, y, w, h, d):
        self.rect(color, x, y - h, w, h)
        self.shape(dark(color), (x + w, y), (x + w + d, y - 0.4 * d), (x + w + d, y - 0.4 * d - h),
                   (x + w, y - h))
        self.shape(light(color, 0.2), (x, y - h), (x + w, y - h), (x + w + d, y - h - 0.4 * d),
                   (x + d, y - h - 0.4 * d))

    def gable(self, color, wall, x, y, w, rise, d, over=7):
        top = x + w / 2, y - rise
        slope = rise / (w / 2)
        self.shape(wall, (x, y), top, (x + w, y))
        self.shape(dark(color, 0.18), top, (top[0] + d + 3, top[1] - 0.4 * d),
                   (x + w + d + over, y - 0.4 * d + over * slope), (x + w + over, y + over * slope))
        for row in (0.33, 0.66):
            self.line(dark(color, 0.38), 1.2,
                      (top[0] + row * (w / 2 + over), top[1] + row * (rise + over * slope)),
                      (top[0] + row * (w / 2 + over) + d, top[1] + row *
                       (rise + over * slope) - 0.4 * d))
        for side in (-1, 1):
            self.line(light(color, 0.1 if side < 0 else 0), 6, (top[0], top[1]),
                      (top[0] + side * (w / 2 + over), y + over * slope))

    def house(self, roof, wall, x, y, w, h, d, rise=None):
        self.box(wall, x, y, w, h, d)
        self.gable(roof, wall, x, y - h, w, rise or 0.52 * w, d)

    def window(self, x, y, w=13, h=16):
        self.rect(TIMBER, x - w / 2 - 2, y - h / 2 - 2, w + 4, h + 4)
        self.rect(LAMP, x - w / 2, y - h / 2, w, h)
        self.rect(TIMBER, x - 0.8, y - h / 2, 1.6, h)

    def door(self, x, y, w=20, h=32, color=TIMBER):
        self.shape(dark(color, 0.5), (x - w / 2 - 2, y), (x - w / 2 - 2, y - h + 8),
                   (x - w / 2, y - h - 4, x + w / 2, y - h - 4, x + w / 2 + 2, y - h + 8),
                   (x + w / 2 + 2, y))
        self.shape(color, (x - w / 2, y), (x - w / 2, y - h + 8),
                   (x - w / 2 + 2, y - h - 1, x + w / 2 - 2, y - h - 1, x + w / 2, y - h + 8),
                   (x + w / 2, y))
        self.oval(GOLD, x + w / 2 - 5, y - h / 2, 1.6, 1.6)

    def flag(self, color, x, y, h=34, w=22):
        self.line(TIMBER, 2.4, (x, y), (x, y - h))
        self.shape(color, (x, y - h),
                   (x + w * 0.5, y - h + 1, x + w * 0.6, y - h + 6, x + w, y - h + 4),
                   (x + w - 6, y - h + 9), (x + w, y - h + 15),
                   (x + w * 0.6, y - h + 17, x + w * 0.5, y - h + 12, x, y - h + 14))

    def tree(self, x, y, s=1.0, color=GREEN):
        self.oval(INK, x + 3 * s, y, 15 * s, 4 * s, alpha=0.2)
        self.rect(TIMBER, x - 2.5 * s, y - 16 * s, 5 * s, 16 * s)
        for dx, dy, r in ((0, -40, 14), (-9, -28, 13), (9, -28, 13)):
            self.oval(dark(color, 0.2), x + dx * s + 2 * s, y + dy * s + 2 * s, r * s, r * s)
        for dx, dy, r in ((0, -40, 13), (-9, -28, 12), (8, -28, 11)):
            self.oval(color, x + dx * s, y + dy * s, r * s, r * s)
        self.oval(light(color, 0.2), x - 5 * s, y - 44 * s, 6 * s, 5 * s)

    def fir(self, x, y, s=1.0, color="3E7A5A"):
        self.oval(INK, x + 3 * s, y, 12 * s, 3 * s, alpha=0.2)
        self.rect(TIMBER, x - 2 * s, y - 9 * s, 4 * s, 9 * s)
        for i, w in enumerate((15, 12, 8)):
            low = y - (7 + 12 * i) * s
            self.shape(color, (x - w * s, low), (x, low - 20 * s), (x + w * s, low))
            self.shape(dark(color, 0.22), (x, low), (x, low - 20 * s), (x + w * s, low))

    def crystal(self, x, y, s, color="62C8F4"):
        """Its lower tip is at x, y."""
        self.shape(light(color, 0.45), (x, y), (x - 0.42 * s, y - 0.7 * s), (x, y - 1.7 * s))
        self.shape(color, (x, y), (x, y - 1.7 * s), (x + 0.42 * s, y - 0.7 * s))
        self.shape(light(color, 0.75), (x, y - 1.7 * s), (x - 0.42 * s, y - 0.7 * s),
                   (x - 0.1 * s, y - 0.8 * s))

    def lantern(self, x, y, h=40):
        self.line(dark(TIMBER), 3, (x, y), (x, y - h), (x + 9, y - h))
        self.glow(LAMP, x + 9, y - h + 9, 24, 0.55)
        self.rect(GOLD, x + 5, y - h + 4, 8, 11)
        self.rect(LAMP, x + 6.5, y - h + 6, 5, 7)

    def cone(self, color, x, y, w, h):
        self.shape(light(color, 0.1), (x - w, y), (x, y - h), (x + 0.15 * w, y + 3))
        self.shape(dark(color, 0.22), (x + 0.15 * w, y + 3), (x, y - h), (x + w, y))

    def pillar(self, color, x, y, w, h, narrow=1.0):
        """A round tower, seen from the front; its middle is at x."""
        top = w * narrow
        self.shape(color, (x - w, y), (x - top, y - h), (x + top, y - h), (x + w, y))
        self.shape(light(color, 0.25), (x - 0.7 * w, y), (x - 0.7 * top, y - h),
                   (x - 0.25 * top, y - h), (x - 0.25 * w, y))
        self.shape(dark(color), (x + 0.35 * w, y), (x + 0.35 * top, y - h), (x + top, y - h),
                   (x + w, y))
