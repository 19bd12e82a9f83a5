"""Draws the home town, the maps, what lies behind windows and some signs."""

import json
import re
import sys

import buttons
import maps
import sights
from homeTown import BUILDINGS, building
from pen import PICTURES, SETTING


def places():
    """Where panel/main/worldMapView.cfg has the places of the world."""
    text = (SETTING / "panel/main/worldMapView.cfg").read_text()
    x, y = (int(at) for at in re.search(r'picture\("Map", "世界地图", (-?\d+), (-?\d+)', text).groups())
    w, h = maps.WORLD
    found = {int(number): (int(u) - x + w / 2, int(v) - y + h / 2)
             for number, u, v in re.findall(r"place\((\d+), (-?\d+), (-?\d+)\)", text)}
    if lacking := found.keys() - maps.MARKS.keys():
        sys.exit(f"MARKS of maps.py doesn't say what stands at the places {sorted(lacking)}")
    return found


def main():
    for number, (draw, levels) in BUILDINGS.items():
        for level in range(levels + 1):
            building(draw, level).save(PICTURES / f"home/{number}_{level}.png")
    for draw in (sights.valley, sights.forge, sights.market, sights.stars):
        draw().save(PICTURES / f"home/{draw.__name__}.jpg")
    worlds = json.loads((SETTING / "host/worlds.json").read_text())
    maps.world(places()).save(PICTURES / "main/map_world.jpg")
    maps.town(worlds["maps/town"]["areas"]).save(PICTURES / "main/map_town.png")
    for name, draw in {"main/map_sign": buttons.map_sign, "frame/wreath": buttons.wreath, "login/field": buttons.field,
                       "main/round": buttons.round, "main/sign_fold": buttons.fold, "main/sign_turn": buttons.turn,
                       "main/sign_menu": buttons.menu, "main/sign_more": buttons.more}.items():
        draw().save(PICTURES / f"{name}.png", isSmooth=True)


main()
