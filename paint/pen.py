"""What all pictures are drawn with: colours, and shapes that are filled with one of them."""

import io
import math
import pathlib

import cairo
from PIL import Image, ImageChops

ROOT = pathlib.Path(__file__).resolve().parent.parent
SETTING = ROOT / "package/script/setting"
PICTURES = ROOT / "package/res"
INK = "201A30"

# What an artist has made instead, such as "portrait/35001.png" or "home/*.png": it stays as it is.
BY_HAND = ()


def rgb(color):
    """A colour is written as "F0DDBC", or is what one of these functions returns."""
    return tuple(int(color[i:i + 2], 16) / 255 for i in (0, 2, 4)) if isinstance(color, str) else color


def mix(a, b, share):
    return tuple(x + (y - x) * share for x, y in zip(rgb(a), rgb(b)))


def dark(color, share=0.3):
    return mix(color, INK, share)


def light(color, share=0.3):
    return mix(color, "FFFFFF", share)


def points_of_star(x, y, size, tips=5, inner=0.45):
    turns = [(math.pi * i / tips, size * (inner if i % 2 else 1)) for i in range(2 * tips)]
    return [(x + far * math.sin(a), y - far * math.cos(a)) for a, far in turns]


def is_alike(one, other):
    """To the eye. Other versions of the libraries round otherwise, and git would keep one more file for it."""
    most = 12 if one.format == "JPEG" else 3
    one, other = (picture.convert("RGBA").convert("RGBa") for picture in (one, other))
    return one.size == other.size and all(high <= most for _, high in ImageChops.difference(one, other).getextrema())


class Pen:
    """y counts downwards. A point of a way is a place, or two handles and a place."""

    def __init__(self, w, h):
        self.size = w, h
        self.surface = cairo.ImageSurface(cairo.FORMAT_ARGB32, w, h)
        self.c = cairo.Context(self.surface)
        self.c.set_line_cap(cairo.LINE_CAP_ROUND)
        self.c.set_line_join(cairo.LINE_JOIN_ROUND)

    def fill(self, color, alpha=1.0):
        self.c.set_source_rgba(*rgb(color), alpha)
        self.c.fill()

    def trace(self, points, closed=True):
        self.c.move_to(*points[0])
        for p in points[1:]:
            (self.c.line_to if len(p) == 2 else self.c.curve_to)(*p)
        if closed:
            self.c.close_path()

    def trace_oval(self, x, y, w, h):
        self.c.save()
        self.c.translate(x, y)
        self.c.scale(w, h)
        self.c.new_sub_path()
        self.c.arc(0, 0, 1, 0, 2 * math.pi)
        self.c.restore()

    def shape(self, color, *points, **how):
        self.trace(points)
        self.fill(color, **how)

    def rect(self, color, x, y, w, h, **how):
        self.c.rectangle(x, y, w, h)
        self.fill(color, **how)

    def rounded(self, color, x, y, w, h, r, **how):
        u, v = x + w, y + h
        self.shape(color, (x + r, y), (u - r, y), (u, y, u, y, u, y + r), (u, v - r), (u, v, u, v, u - r, v),
                   (x + r, v), (x, v, x, v, x, v - r), (x, y + r), (x, y, x, y, x + r, y), **how)

    def oval(self, color, x, y, w, h=None, **how):
        self.trace_oval(x, y, w, h or w)
        self.fill(color, **how)

    def stroke(self, color, width, alpha=1.0):
        self.c.set_line_width(width)
        self.c.set_source_rgba(*rgb(color), alpha)
        self.c.stroke()

    def line(self, color, width, *points, closed=False, alpha=1.0):
        self.trace(points, closed)
        self.stroke(color, width, alpha)

    def ring(self, color, width, x, y, w, h=None):
        self.trace_oval(x, y, w, h or w)
        self.stroke(color, width)

    def star(self, color, x, y, size, tips=5, inner=0.45, **how):
        self.shape(color, *points_of_star(x, y, size, tips, inner), **how)

    def glow(self, color, x, y, r, alpha=0.6):
        shine = cairo.RadialGradient(x, y, 0, x, y, r)
        for at, share in ((0, 1), (0.3, 0.55), (0.6, 0.2), (1, 0)):
            shine.add_color_stop_rgba(at, *rgb(color), alpha * share)
        self.c.set_source(shine)
        self.c.arc(x, y, r, 0, 2 * math.pi)
        self.c.fill()

    def blend(self, h, *stops):
        """Covers all with colours that pass into each other; each is (share of the height, colour)."""
        shade = cairo.LinearGradient(0, 0, 0, h)
        for at, color in stops:
            shade.add_color_stop_rgb(at, *rgb(color))
        self.c.set_source(shade)
        self.c.paint()

    def placed(self, draw, x=0, y=0, scale=1.0, turn=0.0, mirror=1):
        self.c.save()
        self.c.translate(x, y)
        self.c.rotate(math.radians(turn))
        self.c.scale(scale * mirror, scale)
        draw()
        self.c.restore()

    def twice(self, draw):
        for mirror in (1, -1):
            self.placed(draw, mirror=mirror)

    def save(self, path, isSmooth=False):
        """With a palette a picture takes a third of the room, but what passes into each other shows as bands."""
        if any(path.match(name) for name in BY_HAND):
            return
        picture = Image.frombuffer("RGBA", self.size, bytes(self.surface.get_data()), "raw", "BGRa", 0, 1)
        file = io.BytesIO()
        if path.suffix == ".jpg":
            picture.convert("RGB").save(file, "JPEG", quality=88)
        else:
            if not isSmooth:
                picture = picture.quantize(256, method=Image.Quantize.FASTOCTREE)
            picture.save(file, "PNG", optimize=True)
        if not path.exists() or not is_alike(Image.open(file), Image.open(path)):
            path.parent.mkdir(parents=True, exist_ok=True)
            path.write_bytes(file.getvalue())


class GlassPen(Pen):
    """What it fills is cut like glass, unless told: light at the upper left, dark at the lower right."""

    def fill(self, color, alpha=1.0, cut=True):
        if not cut:
            return super().fill(color, alpha)
        left, top, right, bottom = self.c.fill_extents()
        shade = cairo.LinearGradient(left, top, right, bottom)
        for at, tone in ((0.36, light(color)), (0.38, color), (0.66, color), (0.68, dark(color))):
            shade.add_color_stop_rgb(at, *rgb(tone))
        self.c.set_source(shade)
        self.c.fill()
