"""
Makes the intro from a picture of its scene, which the game takes itself:

    dotnet run --project sample/Play -- scene clearing --size 1280x720 --shot clearing.png
    python3 sample/Movies/make.py clearing.png

The fire flickers, glow-worms wander, and the game's name appears where the login window has it. The first picture, still
without it, is the launcher's background. Needs Pillow (Debian: python3-pil).
"""
import math
import random
import sys
from pathlib import Path

from PIL import Image, ImageChops, ImageDraw, ImageFilter, ImageFont

CONTENT = Path(__file__).resolve().parent.parent / "Content"
PICTURES_A_SECOND = 12
SECONDS = 4
FIRE = (300, 470)
WORMS = 9


def light(radius, color, strength):
    """A soft round light, to be added to what lies below."""
    spot = Image.new("RGB", (radius * 2, radius * 2))
    ImageDraw.Draw(spot).ellipse(
        (radius * 0.5, radius * 0.5, radius * 1.5, radius * 1.5), tuple(int(part * strength) for part in color))
    return spot.filter(ImageFilter.GaussianBlur(radius / 5))


def shine(picture, spot, at):
    place = (int(at[0]) - spot.width // 2, int(at[1]) - spot.height // 2)
    below = picture.crop((*place, place[0] + spot.width, place[1] + spot.height))
    picture.paste(ImageChops.add(below, spot), place)


def write(picture, text, font, at, alpha):
    letters = Image.new("RGBA", picture.size)
    ImageDraw.Draw(letters).text(at, text, "#f3dc9a", font, "mm", stroke_width=9, stroke_fill="#3a2927")
    letters.putalpha(letters.getchannel("A").point(lambda covered: int(covered * alpha)))
    picture.paste(letters, (0, 0), letters)


def draw(scene, font, time, worms):
    picture = scene.copy()
    flicker = 0.75 + 0.15 * math.sin(time * 9) + 0.1 * math.sin(time * 23)
    shine(picture, light(190, (120, 62, 18), flicker), FIRE)
    for x, y, phase in worms:
        glow = 0.5 + 0.5 * math.sin(time * 2 + phase)
        shine(picture, light(12, (255, 230, 120), glow), (x + 26 * math.sin(time + phase), y + 14 * math.cos(time * 1.3 + phase)))
    write(picture, "Tovrin", font, (640, 95), min(1, max(0, time - 1)))
    return picture


scene = Image.open(sys.argv[1]).convert("RGB")
font = ImageFont.truetype(str(CONTENT / "fonts" / "AveriaSerifGWF-Bold.ttf"), 104)
dice = random.Random(5)
worms = [(dice.uniform(80, 1200), dice.uniform(330, 680), dice.uniform(0, 6)) for _ in range(WORMS)]
pictures = [draw(scene, font, i / PICTURES_A_SECOND, worms) for i in range(SECONDS * PICTURES_A_SECOND)]
file = CONTENT / "launcher" / "movie" / "CG_01.mp4"
pictures[0].save(
    file, "WEBP", save_all=True, append_images=pictures[1:], duration=1000 // PICTURES_A_SECOND, quality=72, method=4, loop=1)
print(file, file.stat().st_size)
