"""Records lines. All recordings are equally loud and clear."""
from dataclasses import replace

import numpy as np
from scipy import signal
from scipy.ndimage import uniform_filter1d

from voices.speakers import SPEAKERS

from .lines import Line
from .mixing import gain, level, limit, loudness, pan
from .pronunciation import read_pronunciation
from .settings import mistakes_in
from .speech import say
from .waves import SAMPLE_RATE, band

GROUP_PACE = 1.06  # of everybody, so that their syllables fit together
GROUP_DELAYS = (0, 350, 150, 500)  # samples. Nobody starts at exactly the same time.


def record(line: Line) -> np.ndarray:
    """Returns mono sound."""
    delivery = line.read_delivery()
    with mistakes_in(line.place):
        speakers = [SPEAKERS[name] for name in line.who.split("+")]
        pronunciation = read_pronunciation(line.pronunciation)
        takes = [int(take) for take in delivery.take.split("+")]

    is_group = len(speakers) > 1
    if is_group:
        speakers = [replace(speaker, pace=GROUP_PACE) for speaker in speakers]
    voices = [
        trim(say(pronunciation, speaker, delivery, takes[i % len(takes)], seed=i))
        for i, speaker in enumerate(speakers)
    ]
    return polish(speak_together(voices) if is_group else voices[0], delivery.loudness)


def speak_together(voices: list[np.ndarray]) -> np.ndarray:
    """Mixes voices. The first one leads, and the syllables of the others follow hers."""
    leader = voices[0]
    track = np.zeros(max(map(len, voices)) + SAMPLE_RATE // 4)
    for i, voice in enumerate(voices):
        start = SAMPLE_RATE // 10 + GROUP_DELAYS[i % len(GROUP_DELAYS)] + find_offset(leader, voice)
        volume = 1 if i == 0 else 0.6
        track[start:start + len(voice)] += volume * voice / np.sqrt((voice ** 2).mean())
    return track


def find_offset(leader: np.ndarray, voice: np.ndarray) -> int:
    """Returns how many samples later the voice has to start, so that its syllables fit the leader's."""
    step = 49
    levels = [level(sound, 0.03)[::step] for sound in (leader, voice)]
    match = signal.correlate(*levels)
    offsets = step * np.arange(1 - len(levels[1]), len(levels[0]))
    match[abs(offsets) >= 0.1 * SAMPLE_RATE] = -1
    return offsets[np.argmax(match)]


def trim(sound: np.ndarray) -> np.ndarray:
    """Removes the silence before and after a voice."""
    volume = level(sound, 0.00502)  # 221 samples
    audible = np.flatnonzero(volume > volume.max() * gain(-38))
    before, after = int(0.012 * SAMPLE_RATE), int(0.03 * SAMPLE_RATE)
    sound = sound[max(audible[0] - before, 0):audible[-1] + after].copy()
    sound[:200] *= np.linspace(0, 1, 200)
    sound[-after:] *= np.linspace(1, 0, after) ** 1.5
    return sound


def polish(sound: np.ndarray, target: float) -> np.ndarray:
    """Removes rumble and the hiss in pauses, and evens out the loudness."""
    sound = band(sound, 110)
    volume = level(sound, 0.01)
    gate = np.clip(volume / volume.max() / gain(-46), 0, 1) ** 1.5
    sound = trim(sound * uniform_filter1d(gate, 441))

    volume = level(sound, 0.05) + 1e-4
    sound = sound * (volume / volume.max()).clip(0.05) ** -0.3

    sound = pan(sound)  # loudness is measured with two speakers
    for _ in range(3):
        sound = limit(sound * gain(target - loudness(sound)), -2)
    return sound[:, 0]
