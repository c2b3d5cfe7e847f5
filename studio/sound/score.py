"""Reads scores. README.md describes their format."""
from dataclasses import dataclass, field
from pathlib import Path

from voices.speakers import SPEAKERS

from . import drums, soundfont
from .note import BAR
from .settings import apply_settings, mistakes_in, set_field
from .synthesizer import SYNTHESIZED

INSTRUMENTS = {*SYNTHESIZED, *soundfont.INSTRUMENTS, *soundfont.DRUM_KITS}
DRUMS = {*drums.DRUMS, *soundfont.DRUMS, "riser"}
KINDS = ("tune", "chord", "arp", "bass", "drums")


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
    reader = ScoreReader()
    for number, line in enumerate(path.read_text(encoding="utf-8").splitlines(), start=1):
        line = line.partition(";")[0].rstrip()
        name, _, text = line.strip().partition(" ")
        with mistakes_in(f"{path.name}({number})"):
            if line[:1].isspace():
                reader.read_indented_line(name, text.strip())
            elif line:
                reader.read_line(name, text.strip())

    return reader.score


class ScoreReader:
    """Reads the lines of a score in their order."""

    def __init__(self):
        self.score = Score()
        self.block = {}  # indented lines of the current drums or section
        self.block_names = set()  # names that such a line can have
        self.last_name = ""

    def read_line(self, keyword: str, text: str):
        if keyword == "part":
            self.add_part(text)
        elif keyword == "pattern":
            name, pattern = text.split()
            self.score.patterns[name] = check_pattern(pattern)
        elif keyword == "drums":
            self.block = self.score.drums[text] = {}
            self.block_names = DRUMS
        elif keyword == "section":
            self.add_section(text)
        else:
            set_field(self.score, keyword, text)

    def read_indented_line(self, name: str, text: str):
        if name == "|":
            self.block[self.last_name] += " | " + text
            return

        if name not in self.block_names:
            raise ValueError(f"unknown name {name}")
        self.block[name] = check_pattern(text) if self.block_names is DRUMS else text
        self.last_name = name

    def add_part(self, text: str):
        name, kind, instrument, *settings = text.split()
        part = self.score.parts[name] = Part(name, kind, instrument)
        if kind not in KINDS:
            raise ValueError(f"unknown kind {kind}")
        if part.is_sung:
            check_singers(part)
        elif instrument not in INSTRUMENTS:
            raise ValueError(f"unknown instrument {instrument}")
        apply_settings(part, settings)

    def add_section(self, text: str):
        """Reads "NAME 8 bars", or "NAME 8 bars like ANOTHER" to start with the lines of another section."""
        name, bars, _, *like = text.split()
        lines = dict(self.score.sections[like[1]].lines) if like else {}
        self.score.sections[name] = Section(name, int(bars), lines)
        self.block = lines
        self.block_names = {"chords", "volume"}
        for part in self.score.parts:
            self.block_names |= {part, f"{part}.words", f"{part}.volume"}


def check_singers(part: Part):
    if part.kind != "tune":
        raise ValueError("only tunes can be sung")
    for voice in part.singers:
        for singer in voice:
            if singer not in SPEAKERS:
                raise ValueError(f"unknown singer {singer}")


def check_pattern(pattern: str) -> str:
    if len(pattern) != BAR:
        raise ValueError(f"{len(pattern)} sixteenths instead of {BAR}")
    return pattern
