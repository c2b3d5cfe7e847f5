"""Renders a score: plays its parts and mixes them."""
from concurrent.futures import ProcessPoolExecutor
from itertools import repeat

import numpy as np

from .arrangement import arrange
from .mixing import compress, fade_away, level, master, reverb
from .note import Note
from .performance import play_part
from .score import Score
from .waves import SAMPLE_RATE, band, decay, fade_in, time_axis


def render_music(score: Score) -> np.ndarray:
    notes = arrange(score)
    drum_parts = [part.name for part in score.parts.values() if part.kind == "drums"]
    kicks = [note for name in drum_parts for note in notes[name] if note.pitch == "kick"]
    return mix(score, play_parts(score, notes), kicks)


def play_parts(score: Score, notes: dict[str, list[Note]]) -> list[np.ndarray]:
    """Returns the stereo track of each part."""
    parts = score.parts.values()
    singing = {}
    if score.is_sung:
        from .choir import sing_part  # needs the packages for voices
        singing = {part.name: sing_part(score, part, notes[part.name]) for part in parts if part.is_sung}
    with ProcessPoolExecutor() as pool:
        return list(pool.map(play_part, repeat(score), parts, notes.values(), map(singing.get, notes)))


def mix(score: Score, tracks: list[np.ndarray], kicks: list[Note]) -> np.ndarray:
    length = len(tracks[0])
    ducking = duck_under_kicks(score, kicks, length)
    words = find_words(score, tracks) if score.vocalduck and score.is_sung else None
    dry = np.zeros((length, 2))
    hall = np.zeros((length, 2))
    for part, track in zip(score.parts.values(), tracks):
        track = track * (1 - part.duck * ducking)
        if words is not None and not part.is_sung and part.kind in ("tune", "chord", "arp"):
            track -= score.vocalduck * words * band(track, 1000, 4000, order=1)
        dry += track
        hall += track * part.hall

    if not score.is_loop:
        return fade_away(finish(score, dry, hall))

    # Mixes a loop between copies of itself, so that the beginning contains the echo of the end.
    before, after = 6 * SAMPLE_RATE, SAMPLE_RATE
    dry, hall = (np.concatenate([bus[-before:], bus, bus[:after]]) for bus in (dry, hall))
    return finish(score, dry, hall)[before:-after]


def finish(score: Score, dry: np.ndarray, hall: np.ndarray) -> np.ndarray:
    sound = compress(dry + reverb(hall, 1.3), score.glue)
    sound += score.presence * band(sound, 1800, 5500, order=1)
    return master(sound, score.loudness)


def duck_under_kicks(score: Score, kicks: list[Note], length: int) -> np.ndarray:
    """Returns how much the volume is reduced after each kick: 0 is not at all, 1 is silence."""
    ducking = np.zeros((length, 1))
    time = time_axis(0.25)
    dip = 0.75 * decay(time, 0.07) * fade_in(time, 0.003)
    for kick in kicks:
        target = ducking[round(kick.start * score.sixteenth * SAMPLE_RATE):][:len(dip), 0]
        np.maximum(target, kick.loudness * dip[:len(target)], out=target)
    return ducking


def find_words(score: Score, tracks: list[np.ndarray]) -> np.ndarray:
    """Returns where somebody sings, from 0 to 1."""
    singing = sum(track.mean(axis=1) for part, track in zip(score.parts.values(), tracks) if part.is_sung)
    volume = level(band(singing, 300, 4000), 0.15)
    return np.clip(2 * volume / (np.percentile(volume, 95) or 1), 0, 1)[:, None]
