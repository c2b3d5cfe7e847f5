"""Plays notes with any instrument."""
import numpy as np

from . import soundfont
from .mixing import add_at, pan
from .note import Note
from .synthesizer import SYNTHESIZED
from .waves import SAMPLE_RATE

INSTRUMENTS = {*SYNTHESIZED, *soundfont.INSTRUMENTS, *soundfont.DRUM_KITS}


def play(instrument: str, notes: list[Note], tempo: float) -> np.ndarray:
    """Returns stereo sound. The instrument is synthesized, or from the sound font."""
    check_notes(instrument, notes)
    if instrument not in SYNTHESIZED:
        return soundfont.play_sampled(instrument, notes, tempo)

    sixteenth = 60 / tempo / 4
    sounds = [SYNTHESIZED[instrument](note.pitch, note.length * sixteenth, note.loudness) for note in notes]
    starts = [note.start * sixteenth for note in notes]
    end = max(start + len(sound) / SAMPLE_RATE for start, sound in zip(starts, sounds))
    track = np.zeros((int(end * SAMPLE_RATE) + 1, 2))
    for start, sound in zip(starts, sounds):
        add_at(track, pan(sound), start)
    return track


def check_notes(instrument: str, notes: list[Note]):
    if instrument not in INSTRUMENTS:
        raise ValueError(f"unknown instrument {instrument}")

    is_kit = instrument in soundfont.DRUM_KITS
    if any(isinstance(note.pitch, str) != is_kit for note in notes):
        raise ValueError(f"{instrument} {'only plays' if is_kit else 'does not play'} drums")
