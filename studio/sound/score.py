"""Reads scores. README.md describes their format."""
import re
from dataclasses import dataclass, field
from pathlib import Path

from voices.speakers import SPEAKERS

from . import drums, soundfont
from .instruments import INSTRUMENTS
from .note import BAR
from .settings import Mistake, add_new, apply_settings, mistakes_in, set_field

DRUMS = {*drums.DRUMS, *soundfont.DRUMS, "riser"}

# Characters in the patterns of each kind of part
MARKS = {"chord": "Xx-.", "arp": "123456789-.", "bass": "013578-.", "drums": "Xxo,."}
KINDS = ("tune", *MARKS)


@dataclass
class Part:
    """An instrument and its settings in the mixer."""
    name: str
    kind: str
    instrument: str
    volume: float = 0  # in dB
    pan: float = 0  # -1 is left, 1 is right
    hall: float = 0.1  # fraction of the sound that is sent to the reverb
    octave: int = 0
    lowcut: float = 160  # in Hz
    highcut: float = 0  # in Hz, 0 for none
    duck: float = 0  # fraction by which a kick drum lowers the volume
    hold: float = 0.95  # fraction of a note's length in which the key is pressed
    strum: float = 0  # milliseconds between two strings

    @property
    def is_sung(self) -> bool:
        return self.instrument.startswith("sing:")

    @property
    def singers(self) -> list[list[str]]:
        """The idols of each voice in a group. Those with the same voice take turns."""
        return [voice.split(",") for voice in self.instrument.removeprefix("sing:").split("+")]


@dataclass
class Section:
    """Part of a piece. Its lines are the chords, and what each part plays."""
    name: str
    bars: int
    lines: dict[str, str]
    place: str  # file and line number
    places: dict[str, str]  # of the lines, except those from another section

    def place_of(self, name: str) -> str:
        """Returns where mistakes in a line are reported."""
        return self.places.get(name, self.place)


@dataclass
class Score:
    """A piece of music as it is written in its file."""
    title: str = ""
    tempo: float = 120  # beats per minute
    loop: str = "no"
    order: str = ""
    swing: float = 0.5  # position of the second eighth in a beat
    loudness: float = -16  # in LUFS
    glue: float = -12  # in dB, threshold of the compressor on the whole mix
    presence: float = 0.4  # how much the range from 1.8 to 5.5 kHz is raised
    vocalduck: float = 0  # how much singing lowers the other parts between 1 and 4 kHz
    parts: dict[str, Part] = field(default_factory=dict)
    patterns: dict[str, str] = field(default_factory=dict)
    drums: dict[str, dict[str, str]] = field(default_factory=dict)
    sections: dict[str, Section] = field(default_factory=dict)

    @property
    def is_sung(self) -> bool:
        return any(part.is_sung for part in self.parts.values())

    @property
    def is_loop(self) -> bool:
        return self.loop == "yes"

    @property
    def played_sections(self) -> list[Section]:
        return [self.sections[name] for name in self.order.split() or self.sections]

    @property
    def bars(self) -> int:
        return sum(section.bars for section in self.played_sections)

    @property
    def sixteenth(self) -> float:
        """Length of a sixteenth in seconds."""
        return 60 / self.tempo / 4


def read_score(path: Path) -> Score:
    """Reads a score file. Reports the line of a mistake."""
    with mistakes_in(path.name):
        lines = path.read_text(encoding="utf-8-sig").splitlines()

    reader = ScoreReader()
    for number, line in enumerate(lines, start=1):
        line = line.partition(";")[0].expandtabs().rstrip()
        name, _, text = line.strip().partition(" ")
        reader.place = f"{path.name}({number})"
        with mistakes_in(reader.place):
            if line[:1].isspace():
                reader.read_indented_line(name, text.strip())
            elif line:
                reader.read_line(name, text.strip())

    for name in reader.score.order.split():
        if name not in reader.score.sections:
            raise Mistake(f"{path.name}: unknown section {name} in order")
    return reader.score


class ScoreReader:
    """Reads the lines of a score in their order."""

    def __init__(self):
        self.score = Score()
        self.place = ""  # file and line number
        self.block = {}  # indented lines of the current drums or section
        self.block_names = set()  # names that such a line can have
        self.block_places = {}  # where these lines are
        self.last_name = ""

    def read_line(self, keyword: str, text: str):
        if keyword == "part":
            self.add_part(text)
        elif keyword == "pattern":
            name, _, pattern = text.partition(" ")
            add_new(self.score.patterns, name, check_length(pattern.strip()))
        elif keyword == "drums":
            self.start_block({}, DRUMS)
            add_new(self.score.drums, text, self.block)
        elif keyword == "section":
            self.add_section(text)
        elif keyword == "loop" and text not in ("yes", "no"):
            raise ValueError("loop is yes or no")
        else:
            set_field(self.score, keyword, text)

    def start_block(self, lines: dict[str, str], names: set[str]):
        self.block = lines
        self.block_names = names
        self.block_places = {}

    def read_indented_line(self, name: str, text: str):
        if name == "|":
            if not self.block_places:
                raise ValueError("there is no line to continue")
            self.block[self.last_name] += " | " + text
            return

        if name not in self.block_names:
            raise ValueError(f"unknown name {name}")
        if self.block_names is DRUMS:
            check_marks(check_length(text), "drums")
        add_new(self.block_places, name, self.place)
        self.block[name] = text
        self.last_name = name

    def add_part(self, text: str):
        words = text.split()
        if len(words) < 3:
            raise ValueError("write part NAME KIND INSTRUMENT")

        name, kind, instrument, *settings = words
        part = Part(name, kind, instrument)
        add_new(self.score.parts, name, part)
        if kind not in KINDS:
            raise ValueError(f"unknown kind {kind}")
        if part.is_sung:
            check_singers(part)
        elif instrument not in INSTRUMENTS:
            raise ValueError(f"unknown instrument {instrument}")
        elif (kind == "drums") != (instrument in soundfont.DRUM_KITS):
            raise ValueError(f"{instrument} can't play {kind}")
        apply_settings(part, settings)

    def add_section(self, text: str):
        """Reads "NAME 8 bars", or "NAME 8 bars like ANOTHER" to start with the lines of another section."""
        match = re.fullmatch(r"(\S+) +(\d+) +bars?( +like +(\S+))?", text)
        if not match:
            raise ValueError("write section NAME 8 bars, or section NAME 8 bars like ANOTHER")
        name, bars, _, original = match.groups()
        lines = dict(self.score.sections[original].lines) if original else {}

        names = {"chords", "volume"}
        for part in self.score.parts:
            names |= {part, f"{part}.words", f"{part}.volume"}
        self.start_block(lines, names)
        add_new(self.score.sections, name, Section(name, int(bars), lines, self.place, self.block_places))


def check_singers(part: Part):
    if part.kind != "tune":
        raise ValueError("only tunes can be sung")
    for voice in part.singers:
        for singer in voice:
            if singer not in SPEAKERS:
                raise ValueError(f"unknown singer {singer}")


def check_marks(pattern: str, kind: str):
    unknown = set(pattern) - set(MARKS[kind])
    if unknown:
        raise ValueError(f"{kind} patterns can't contain {' '.join(sorted(unknown))}")


def check_length(pattern: str) -> str:
    if len(pattern) != BAR:
        raise ValueError(f"{len(pattern)} sixteenths instead of {BAR}")
    return pattern
