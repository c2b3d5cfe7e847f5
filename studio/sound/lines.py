"""The lines that people say in the game, and how each is recorded."""
import re
from dataclasses import dataclass
from pathlib import Path

from .settings import add_new, apply_settings, mistakes_in

LINES_FILE = Path(__file__).parents[1] / "voices/lines.tsv"


@dataclass
class Delivery:
    """How a line is said. See "Record a voice" in README.md for the settings."""
    hold: float
    take: str = "0"
    loudness: float = -14.5
    pace: float = 1
    pitch: float = 0
    liveliness: float = 1
    rise: float = 0
    tremble: float = 0
    max: float = 9
    effort: float = 0  # raises the loudness of vowels
    attack: float = 0  # raises the loudness of the first consonants


@dataclass
class Line:
    """A row of lines.tsv."""
    name: str
    who: str
    words: str
    pronunciation: str
    settings: str
    place: str  # where mistakes are reported

    def read_delivery(self) -> Delivery:
        delivery = Delivery(hold={"！": 0.1, "？": 0.05}.get(self.pronunciation[-1:], 0.03))

        # While these play, the player already traces the next chain. The first two are the most frequent lines.
        if re.fullmatch(r"VO_\d+_0[6-9]", self.name):
            delivery.max = 0.8
            delivery.pace = 0.92
        if re.fullmatch(r"VO_\d+_0[67]", self.name):
            delivery.loudness = -16

        with mistakes_in(self.place):
            apply_settings(delivery, self.settings.split())
        return delivery


def read_lines() -> dict[str, Line]:
    lines = {}
    with mistakes_in(LINES_FILE.name):
        _, *rows = LINES_FILE.read_text(encoding="utf-8").splitlines()

    for number, row in enumerate(rows, start=2):
        columns = f"{row}\t\t\t\t".split("\t", 4)  # Some editors remove empty columns at the end.
        place = f"{LINES_FILE.name}({number})"
        with mistakes_in(place):
            if row.count("\t") < 2:
                raise ValueError("separate the columns with tabs")
            add_new(lines, columns[0], Line(*columns, place))
    return lines
