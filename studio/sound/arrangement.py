"""Turns a score into the notes that each part plays."""
import re
from dataclasses import dataclass
from typing import Iterator, NamedTuple

from .harmony import OCTAVE, Chord, read_pitch
from .note import BAR, BEAT, HALF_BAR, Note
from .score import Part, Score, Section, check_marks
from .settings import Mistake, mistakes_in
from .syllables import check_syllables

EIGHTH = 2
SILENT = "-"
LOWEST_BASS_NOTE = 28
HIGHEST_PITCH = 127
CHORD_LOUDNESS = {"X": 0.95, "x": 0.72}
DRUM_LOUDNESS = {"X": 1, "x": 0.8, "o": 0.55, ",": 0.35}


class ChordChange(NamedTuple):
    start: int
    chord: Chord


def arrange(score: Score) -> dict[str, list[Note]]:
    """Returns the notes of each part."""
    notes = {name: [] for name in score.parts}
    start = 0
    for section in score.played_sections:
        arranger = SectionArranger(score, section)
        for part in score.parts.values():
            notes[part.name] += [note._replace(start=start + note.start) for note in arranger.arrange(part)]
        start += section.bars * BAR

    if not any(notes.values()):
        raise Mistake("There are no notes to play.")
    return notes


def read_chords(section: Section) -> list[ChordChange]:
    """Reads the chords of a section. Chords in the same bar have the same length."""
    bars = section.lines["chords"].split("|")
    if len(bars) != section.bars:
        raise ValueError(f"{len(bars)} bars instead of {section.bars}")

    changes = []
    for number, bar in enumerate(bars):
        names = bar.split()
        if not names:
            raise ValueError(f"bar {number + 1} is empty")
        for i, name in enumerate(names):
            changes.append(ChordChange(number * BAR + i * BAR // len(names), Chord.read(name)))
    return changes


@dataclass
class SectionArranger:
    """Creates the notes of one section. Times start at 0 in each section."""
    score: Score
    section: Section

    def __post_init__(self):
        self.lines = self.section.lines
        with mistakes_in(self.section.place_of("chords")):
            self.chords = read_chords(self.section)

    def chord_at(self, time: int) -> Chord:
        return [change.chord for change in self.chords if change.start <= time][-1]

    def arrange(self, part: Part) -> list[Note]:
        text = self.lines.get(part.name, SILENT)
        if text == SILENT:
            return []

        with mistakes_in(self.section.place_of(part.name)):
            notes = self.read_tune(part.name) if part.kind == "tune" else self.repeat_patterns(part, text)
            check_range(part, notes)
        if part.kind == "tune":
            with mistakes_in(self.section.place_of(f"{part.name}.words")):
                notes = self.add_syllables(part, notes)

        gain = 10 ** ((self.read_volume("volume") + self.read_volume(f"{part.name}.volume")) / 20)
        return [note._replace(loudness=min(note.loudness * gain, 1)) for note in notes]

    def read_volume(self, name: str) -> float:
        with mistakes_in(self.section.place_of(name)):
            return float(self.lines.get(name, 0))

    # Tunes

    def read_tune(self, name: str, copies: tuple[str, ...] = ()) -> list[Note]:
        """Reads the tune of a part, or copies that of another one: "= lead", "= lead +12" or "= lead below"."""
        text = self.lines[name]
        if text == SILENT:
            return []

        with mistakes_in(self.section.place_of(name)):
            if text.startswith("="):
                return self.copy_tune(text, (*copies, name))

            bars = text.split("|")
            if len(bars) != self.section.bars:
                raise ValueError(f"{len(bars)} bars instead of {self.section.bars}")

            notes = []
            for number, bar in enumerate(bars):
                self.read_bar(bar, number * BAR, notes)
            return notes

    def copy_tune(self, text: str, copies: tuple[str, ...]) -> list[Note]:
        original, *change = text.removeprefix("=").split()
        if original in copies:
            raise ValueError(f"{original} is a copy of itself")

        notes = self.read_tune(original, copies)
        if change == ["below"]:
            return [note._replace(pitch=self.second_voice(note)) for note in notes]
        half_steps = int(change[0]) if change else 0
        return [note._replace(pitch=note.pitch + half_steps) for note in notes]

    def read_bar(self, bar: str, start: int, notes: list[Note]):
        """Adds the notes of a bar, such as "C5:4 D5 r:10"."""
        if bar.strip() == SILENT:
            return

        time = start
        for token in bar.split():
            name, _, length = token.partition(":")
            length = int(length or EIGHTH)
            if name == "_":
                if not notes or notes[-1].start + notes[-1].length != time:
                    raise ValueError(f"{token} doesn't follow a note")
                notes[-1] = notes[-1]._replace(length=notes[-1].length + length)
            elif name != "r":
                notes.append(Note(time, length, read_pitch(name), tune_loudness(time)))
            time += length

        if time != start + BAR:
            raise ValueError(f"bar {start // BAR + 1} has {time - start} sixteenths instead of {BAR}")

    def second_voice(self, note: Note) -> int:
        """Returns the next note of the chord that is at least a third lower."""
        chord = self.chord_at(note.start)
        pitch = note.pitch - 3
        while not chord.contains(pitch):
            pitch -= 1
        return pitch

    def add_syllables(self, part: Part, notes: list[Note]) -> list[Note]:
        words = self.lines.get(f"{part.name}.words", "")
        if words.startswith("="):
            original = words.removeprefix("=").strip()
            words = self.lines[f"{original}.words"]
        if not words:
            if part.is_sung:
                raise ValueError(f"{part.name}.words is missing")
            return notes

        syllables = words.replace("|", " ").split()
        if words.startswith("*"):
            syllables = [words[1:]] * len(notes)
        if len(syllables) != len(notes):
            raise ValueError(f"{len(syllables)} syllables for {len(notes)} notes")
        check_syllables(syllables)
        return [note._replace(syllable=syllable) for note, syllable in zip(notes, syllables)]

    # Patterns

    def repeat_patterns(self, part: Part, text: str) -> list[Note]:
        """Plays patterns such as "verse*3 fill", one in each bar, until the section ends."""
        names = []
        for token in text.split():
            name, _, times = token.partition("*")
            names += [name] * int(times or 1)
        if not names:
            raise ValueError("there is no pattern")

        notes = []
        for bar in range(self.section.bars):
            name = names[bar % len(names)]
            if part.kind == "drums":
                notes += play_drums(self.score.drums[name], bar * BAR)
            else:
                check_marks(self.score.patterns[name], part.kind)
                notes += self.play_pattern(part, self.score.patterns[name], bar * BAR)
        return notes

    def play_pattern(self, part: Part, pattern: str, start: int) -> Iterator[Note]:
        """Plays a pattern such as "x-..X---": each mark is followed by the length of its note."""
        for match in re.finditer(r"([^.-])-*", pattern):
            time, length, mark = start + match.start(), len(match[0]), match[1]
            chord = self.chord_at(time)
            if part.kind == "chord":
                for pitch in chord.voicing():
                    yield Note(time, length, pitch, CHORD_LOUDNESS[mark])
            elif part.kind == "arp":
                yield Note(time, length, arpeggio_pitch(chord, int(mark)), 0.8 if time % BEAT == 0 else 0.66)
            else:
                yield Note(time, length, self.bass_pitch(mark, time), 0.9 if time % HALF_BAR == 0 else 0.78)

    def bass_pitch(self, mark: str, time: int) -> int:
        """Returns the chord's bass note (1), its octave (8), its third, fifth or seventh, or a leading note (0)."""
        chord = self.chord_at(time)
        if mark == "0":
            next_chords = [change.chord for change in self.chords if change.start > time]
            return lowest_bass(next_chords[0] if next_chords else chord) - 1
        if mark == "1":
            return lowest_bass(chord)
        if mark == "8":
            return lowest_bass(chord) + OCTAVE

        third = next((tone for tone in (4, 5, 3) if tone in chord.tones), 3)
        seventh = max((tone for tone in chord.tones if tone in (9, 10, 11)), default=OCTAVE)
        interval = {"3": third, "5": 7, "7": seventh}[mark]
        return lowest_bass(chord) + (chord.root + interval - chord.bass) % OCTAVE


def check_range(part: Part, notes: list[Note]):
    if part.kind == "drums":
        return
    for note in notes:
        if not 0 <= note.pitch + part.octave * OCTAVE <= HIGHEST_PITCH:
            raise ValueError(f"{part.name} can't play such high or low notes")


def tune_loudness(time: int) -> float:
    """Returns the natural accent of a note at this position in its bar."""
    if time % HALF_BAR == 0:
        return 0.86
    return 0.80 if time % BEAT == 0 else 0.74


def arpeggio_pitch(chord: Chord, number: int) -> int:
    """Returns a note of the chord, counted upward from 1. After the last one, the next octave begins."""
    pitches = chord.voicing()
    octave, index = divmod(number - 1, len(pitches))
    return pitches[index] + octave * OCTAVE


def lowest_bass(chord: Chord) -> int:
    return LOWEST_BASS_NOTE + (chord.bass - LOWEST_BASS_NOTE) % OCTAVE


def play_drums(rows: dict[str, str], start: int) -> Iterator[Note]:
    for drum, row in rows.items():
        for step, mark in enumerate(row):
            if mark != ".":
                yield Note(start + step, 1, drum, DRUM_LOUDNESS[mark])
