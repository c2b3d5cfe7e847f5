"""Sings the vocal parts of a score: one singer, several in turn, or a group."""
import zlib
from concurrent.futures import ProcessPoolExecutor
from itertools import pairwise, repeat
from typing import Iterable

import numpy as np
from scipy.ndimage import gaussian_filter1d

from voices.speakers import SPEAKERS

from .harmony import OCTAVE
from .mixing import add_at, gain, level, pan
from .note import BAR, BEAT, Note
from .performance import swing
from .score import Part, Score
from .settings import Mistake
from .singing import LEAD_IN, LONG_NOTE, Phrase, SungNote, sing_phrase
from .syllables import HELD
from .waves import SAMPLE_RATE, band, fade_out, time_axis


def sing_part(score: Score, part: Part, notes: list[Note]) -> np.ndarray:
    """Returns stereo sound."""
    if not notes:
        return np.zeros((0, 2))
    if notes[0].syllable == HELD:
        raise Mistake(f"{part.name} can't start with {HELD}, because there is no vowel to hold")

    notes = [swing(note, score.swing) for note in notes]
    phrases = [[to_sung_note(note, part, score) for note in phrase] for phrase in split_phrases(notes, score.sixteenth)]
    last_ends = [0, *(phrase[-1].end for phrase in phrases)]
    is_group = len(part.singers) > 1
    recordings = []
    with ProcessPoolExecutor() as pool:
        for voice, singers in enumerate(part.singers):
            names = take_turns(singers, phrases, 2 * BAR * score.sixteenth)
            seeds = [zlib.crc32(f"{name}{voice}{number}".encode()) for number, name in enumerate(names)]
            recordings.append(pool.map(record_phrase, phrases, last_ends, names, seeds, repeat(is_group)))

    if not is_group:
        return add_echo(join_phrases(phrases, recordings[0]))
    # The double of each voice is late, so both start a bit early.
    return spread([join_phrases(phrases, sounds, early=0.006) for sounds in recordings])


def split_phrases(notes: list[Note], sixteenth: float) -> list[list[Note]]:
    """Starts a new phrase where singers breathe: after rests, and after long notes at the end of a bar."""
    phrases = [[notes[0]]]
    for last, note in pairwise(notes):
        seconds = (note.start - phrases[-1][0].start) * sixteenth
        is_after_rest = note.start - last.start - last.length >= BEAT / 2
        is_after_long_note = last.length >= BEAT and note.start % BAR == 0
        can_breathe = is_after_rest and seconds > 1.5 or is_after_long_note and seconds > 2.2
        if can_breathe and note.syllable != HELD:
            breath = min(0.16 / sixteenth, last.length / 3)
            phrases[-1][-1] = last._replace(length=min(last.length, note.start - breath - last.start))
            phrases.append([])
        phrases[-1].append(note)
    return phrases


def to_sung_note(note: Note, part: Part, score: Score) -> SungNote:
    return SungNote(
        start=note.start * score.sixteenth,
        end=(note.start + note.length) * score.sixteenth,
        pitch=note.pitch + part.octave * OCTAVE,
        syllable=note.syllable,
    )


def take_turns(singers: list[str], phrases: list[Phrase], turn: float) -> list[str]:
    """Returns who sings each phrase. After each turn (in seconds), it is the next one."""
    start = phrases[0][0].start
    return [singers[int((phrase[0].start - start) / turn + 0.1) % len(singers)] for phrase in phrases]


def record_phrase(phrase: Phrase, last_end: float, singer: str, seed: int, is_group: bool) -> np.ndarray:
    """Breathes in after the end of the last phrase, and sings this one with expression."""
    sound = sing_phrase(phrase, SPEAKERS[singer], seed, drift=1.5 if is_group else 1)
    sound *= express(phrase)[:len(sound)]

    pause = phrase[0].start - last_end
    if pause > 0.15:
        breath = breathe(min(pause - 0.07, 0.28), seed)
        end = round((LEAD_IN - 0.08) * SAMPLE_RATE)
        sound[end - len(breath):end] += breath * (0.4 if is_group else 1)
    return sound


def join_phrases(phrases: list[Phrase], sounds: Iterable[np.ndarray], early: float = 0) -> np.ndarray:
    """Returns everything that a voice sings."""
    before = 1  # second, because the first breath can start before the music
    track = np.zeros(before * SAMPLE_RATE + int((phrases[-1][-1].end + 1.5) * SAMPLE_RATE))
    for phrase, sound in zip(phrases, sounds):
        add_at(track, sound, before + phrase[0].start - LEAD_IN - early)
    return polish(track[before * SAMPLE_RATE:])


def express(phrase: Phrase) -> np.ndarray:
    """Returns the volume of a phrase: louder on high notes, swelling on long ones, and softer at the end."""
    start, end = phrase[0].start, phrase[-1].end
    time = time_axis(end - start + 1.5) + start - LEAD_IN
    average = np.mean([note.pitch for note in phrase])
    middles = [(note.start + note.end) / 2 for note in phrase]
    decibels = np.interp(time, middles, [np.clip(0.35 * (note.pitch - average), -2, 2) for note in phrase])
    for note in phrase:
        if note.end - note.start > LONG_NOTE:
            progress = np.clip((time - note.start) / (note.end - note.start), 0, 1)
            decibels += 1.5 * np.sin(np.pi * progress)
    decibels -= 2 * np.clip((time - end + 0.4) / 0.4, 0, 1)
    return gain(decibels) * fade_out(time, end + 0.12, 0.08)


def breathe(seconds: float, seed: int) -> np.ndarray:
    """Returns soft noise that swells."""
    noise = np.random.default_rng(seed).standard_normal(int(seconds * SAMPLE_RATE))
    noise = band(noise, 900, 2600) + 0.7 * band(noise, 3500, 8000)
    swell = np.interp(np.arange(len(noise)), np.array([0, 0.75, 0.93, 1]) * len(noise), [0, 1, 0.6, 0])
    return noise * swell * 0.004


def polish(sound: np.ndarray) -> np.ndarray:
    """Makes a voice clear, softens its s, and evens out the loudness."""
    sound = band(sound, 150)
    sound = sound - 0.35 * band(sound, 250, 600, order=1)

    # Singers differ. Each gets as much of these ranges as a clear voice has.
    for low, high, share in ((2200, 6500, 0.4), (7500, 0, 0.09)):
        treble = band(sound, low, high, order=1)
        sound = sound + treble * np.clip(share * sound.std() / treble.std() - 1, -0.6, 1.5)

    # A held vowel may hiss less than an s.
    hiss = band(sound, 5500)
    loudest = level(sound, 0.4).max()
    vowel_level = level(band(sound, high=2500), 0.02)
    is_vowel = np.clip(4 * vowel_level / loudest - 0.6, 0, 1)
    allowed = (1 - is_vowel) * 0.28 * loudest + is_vowel * 0.07 * vowel_level
    kept = np.minimum(allowed / np.maximum(level(hiss, 0.008), 1e-6), 1)
    sound = sound - hiss * (1 - kept)

    volume = level(sound, 0.06)
    top = np.percentile(volume, 95)
    return sound / top * np.maximum(volume / top, 0.05) ** -0.35 * 0.095


def add_echo(voice: np.ndarray) -> np.ndarray:
    """Returns a solo voice with a soft echo on the right."""
    echo = np.pad(band(voice, 400, 5000), (int(0.11 * SAMPLE_RATE), 0))[:len(voice)]
    return pan(voice) + 0.12 * pan(echo, 0.3)


def spread(voices: list[np.ndarray]) -> np.ndarray:
    """Places the voices of a group from left to right, each with a double on the other side."""
    sound = np.zeros((len(voices[0]), 2))
    for i, voice in enumerate(voices):
        position = -0.7 + 1.4 * i / (len(voices) - 1)  # 0 in the middle, with the double on the right
        sound += (pan(voice, position) + 0.6 * pan(double(voice, i), -position or 0.4)) / np.sqrt(len(voices))
    return sound


def double(voice: np.ndarray, seed: int) -> np.ndarray:
    """Returns the voice as if the singer had recorded it again, always a bit late, but never equally."""
    step = 441
    drift = gaussian_filter1d(np.random.default_rng(seed).standard_normal(len(voice) // step + 2), 25)
    delay = 0.016 + 0.006 * drift / drift.std()
    samples = np.arange(len(voice))
    return np.interp(samples - np.interp(samples / step, np.arange(len(delay)), delay) * SAMPLE_RATE, samples, voice)
