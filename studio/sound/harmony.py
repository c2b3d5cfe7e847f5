"""Notes and chords. A pitch is a MIDI key: 60 is C4, and each half step adds 1."""
import re
from statistics import mean
from typing import NamedTuple

OCTAVE = 12
NATURAL_NOTES = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}
ACCIDENTALS = {"": 0, "#": 1, "b": -1}
PENTATONIC_SCALE = (0, 2, 4, 7, 9)
NOTE_NAMES = "C C# D Eb E F F# G Ab A Bb B".split()

# Half steps above the root
CHORD_TONES = {
    "": (0, 4, 7),
    "m": (0, 3, 7),
    "5": (0, 7),
    "6": (0, 4, 7, 9),
    "m6": (0, 3, 7, 9),
    "7": (0, 4, 7, 10),
    "m7": (0, 3, 7, 10),
    "maj7": (0, 4, 7, 11),
    "9": (0, 4, 10, 14),
    "m9": (0, 3, 10, 14),
    "maj9": (0, 4, 11, 14),
    "add9": (0, 4, 7, 14),
    "sus4": (0, 5, 7),
    "7sus4": (0, 5, 7, 10),
    "dim": (0, 3, 6),
    "m7b5": (0, 3, 6, 10),
    "aug": (0, 4, 8),
}

LOWEST_CHORD_NOTE = 52
CHORD_CENTER = 64


def read_pitch(note: str) -> int:
    """Returns the pitch of a note such as "F#4"."""
    match = re.fullmatch(r"([A-G])([#b]?)(\d)", note)
    if not match:
        raise ValueError(f"{note} isn't a note")
    letter, accidental, octave = match.groups()
    return OCTAVE * (int(octave) + 1) + NATURAL_NOTES[letter] + ACCIDENTALS[accidental]


def note_name(pitch: int) -> str:
    """Returns the name of a pitch without its octave."""
    return NOTE_NAMES[pitch % OCTAVE]


def pentatonic(lowest: int, step: int) -> int:
    """Returns a note of the scale without half steps, counted from 0. Its notes fit each other in any order."""
    octave, index = divmod(step, len(PENTATONIC_SCALE))
    return lowest + octave * OCTAVE + PENTATONIC_SCALE[index]


class Chord(NamedTuple):
    """Root and bass are half steps above C."""
    name: str
    root: int
    tones: tuple[int, ...]
    bass: int

    @classmethod
    def read(cls, name: str) -> "Chord":
        """Reads a chord such as "Am7" or "C/G"."""
        match = re.fullmatch(r"([A-G][#b]?)([^/]*)(?:/([A-G][#b]?))?", name)
        if not match or match[2] not in CHORD_TONES:
            raise ValueError(f"{name} isn't a known chord")
        root, kind, bass = match.groups()
        return cls(name, read_pitch(f"{root}0") % OCTAVE, CHORD_TONES[kind], read_pitch(f"{bass or root}0") % OCTAVE)

    def contains(self, pitch: int) -> bool:
        return (pitch - self.root) % OCTAVE in [tone % OCTAVE for tone in self.tones]

    def voicing(self) -> list[int]:
        """Returns the chord's pitches in the inversion that is closest to the center of the keyboard."""
        notes = [(self.root + tone) % OCTAVE for tone in self.tones]
        inversions = []
        for lowest in range(len(notes)):
            inversion = stack_upward(notes[lowest:] + notes[:lowest])
            for shift in (-OCTAVE, 0, OCTAVE):
                inversions.append([pitch + shift for pitch in inversion])

        return min(inversions, key=lambda pitches: abs(mean(pitches) - CHORD_CENTER))


def stack_upward(notes: list[int]) -> list[int]:
    """Places each note above the one before it."""
    pitches = []
    for note in notes:
        lowest = pitches[-1] + 1 if pitches else LOWEST_CHORD_NOTE
        pitches.append(lowest + (note - lowest) % OCTAVE)
    return pitches
