"""Plays the parts of a score like musicians."""
import zlib
from itertools import groupby

import numpy as np
from scipy.ndimage import uniform_filter1d

from . import drums, soundfont
from .harmony import OCTAVE
from .instruments import play
from .mixing import add_at, gain, pan
from .note import BAR, BEAT, Note
from .score import Part, Score
from .waves import SAMPLE_RATE, band

RING_OUT = 3  # seconds that the last notes may ring
DRUM_POSITIONS = {"hat": 0.25, "openhat": 0.25, "shaker": -0.4}


def play_part(score: Score, part: Part, notes: list[Note], singing: np.ndarray | None) -> np.ndarray:
    """Returns the stereo track of one part with its filters, position and volume."""
    length = round(score.bars * BAR * score.sixteenth * SAMPLE_RATE)
    track = np.zeros((length + RING_OUT * SAMPLE_RATE, 2))
    notes = [swing(note, score.swing) for note in notes]
    if part.kind != "tune":
        notes = vary_loudness(notes, part.name)
    if part.strum:
        notes = strum(notes, part.strum / 1000 / score.sixteenth)

    if part.kind == "drums":
        play_drums(track, score, part, notes)
    elif singing is not None:
        add_at(track, singing, 0)
    elif notes:
        notes = [hold(note, part) for note in notes]
        add_at(track, play(part.instrument, notes, score.tempo), 0)

    if score.is_loop:
        track[:RING_OUT * SAMPLE_RATE] += track[length:]
        track = track[:length]
    return pan(band(track, part.lowcut, part.highcut), part.pan) * gain(part.volume)


def hold(note: Note, part: Part) -> Note:
    """Applies the part's octave, and the time for which it presses a key."""
    return note._replace(pitch=note.pitch + part.octave * OCTAVE, length=max(note.length * part.hold, 0.3))


def play_drums(track: np.ndarray, score: Score, part: Part, notes: list[Note]):
    """Plays synthesized drums together with the sampled ones of the kit."""
    sampled = [note for note in notes if note.pitch in soundfont.DRUMS]
    add_at(track, play(part.instrument, sampled, score.tempo), 0)
    for note in notes:
        start = note.start * score.sixteenth
        if note.pitch == "riser":
            add_at(track, pan(drums.riser(note.loudness, BAR * score.sixteenth)), start)
        elif note.pitch in drums.DRUMS:
            stroke = drums.DRUMS[note.pitch](note.loudness)
            add_at(track, pan(stroke, DRUM_POSITIONS.get(note.pitch, 0)), start)
    thicken(track)


def thicken(track: np.ndarray):
    """Adds a heavily compressed copy, which makes the drums sound fuller."""
    level = np.sqrt(uniform_filter1d((track ** 2).mean(axis=1), int(0.03 * SAMPLE_RATE)).clip(0)) + 0.001
    compressed = track * ((level / 0.08) ** -0.6 * np.clip(level / 0.004, 0, 1))[:, None]
    track *= 0.8
    track += 0.38 * band(np.tanh(1.6 * compressed), high=4500)


def swing(note: Note, amount: float) -> Note:
    """Delays the second eighth of each beat. 0.5 is straight, 0.66 are triplets."""
    start = swing_time(note.start, amount)
    return note._replace(start=start, length=swing_time(note.start + note.length, amount) - start)


def swing_time(time: float, amount: float) -> float:
    beat, position = divmod(time, BEAT)
    return beat * BEAT + np.interp(position, [0, BEAT / 2, BEAT], [0, BEAT * amount, BEAT])


def vary_loudness(notes: list[Note], part_name: str) -> list[Note]:
    """Varies the loudness a little, as if the pattern were played by hand."""
    random = np.random.default_rng(zlib.crc32(part_name.encode()))
    return [note._replace(loudness=note.loudness * random.uniform(0.86, 1.04)) for note in notes]


def strum(notes: list[Note], delay: float) -> list[Note]:
    """Plays the strings of each chord one after the other: downward on the beat, else upward."""
    strummed = []
    for start, chord in groupby(sorted(notes, key=lambda note: note.start), key=lambda note: note.start):
        is_upward = round(start) % BEAT != 0
        strings = sorted(chord, key=lambda note: note.pitch, reverse=is_upward)
        for i, note in enumerate(strings):
            late = i * delay * (0.7 if is_upward else 1)
            strummed.append(note._replace(
                start=start + late,
                length=max(note.length - late, 0.3),
                loudness=note.loudness * (1 - 0.05 * i) * (0.8 if is_upward else 1),
            ))
    return strummed
