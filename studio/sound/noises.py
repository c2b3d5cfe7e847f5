"""Sounds for effects that no instrument plays."""
import numpy as np

from .harmony import pentatonic
from .mixing import add_at, pan
from .synthesizer import glass_bell
from .waves import SAMPLE_RATE, band, decay, fade_in, sine, time_axis, white_noise


def pop(start: float, end: float, seconds: float, slide: float = 0.02) -> np.ndarray:
    """Returns a round sound that slides quickly from one frequency to another."""
    time = time_axis(seconds)
    return sine(end + (start - end) * decay(time, slide)) * fade_in(time, 0.003) * decay(time, seconds / 5)


def whoosh(seconds: float, low: float, high: float, peak: float, seed: int = 2) -> np.ndarray:
    """Returns wind that rises from a low to a high frequency. It is loudest at `peak`, a fraction of its length."""
    progress = time_axis(seconds) / seconds
    noise = white_noise(seconds, seed)
    sound = np.zeros(len(noise))
    for step, center in enumerate(np.geomspace(low, high, 7)):
        sound += band(noise, 0.75 * center, 1.33 * center) * np.clip(1 - np.abs(6 * progress - step), 0, 1)

    volume = np.where(progress < peak, progress / peak, (1 - progress) / (1 - peak))
    return sound * np.sin(volume * np.pi / 2) ** 2


def shimmer(seconds: float, is_falling: bool = False) -> np.ndarray:
    """Returns a bright hiss that trembles. It is higher than speech, so words remain clear."""
    time = time_axis(seconds)
    progress = time / seconds
    volume = (1 - progress) ** 2 if is_falling else np.sin(np.pi * progress ** 1.6) ** 0.8
    tremble = 0.7 + 0.3 * np.sin(2 * np.pi * 14 * time)
    return band(white_noise(seconds, seed=12), 6000, 11000, order=4) * tremble * fade_in(progress, 0.03) * volume


def clink(frequency: float, seconds: float, seed: int = 1) -> np.ndarray:
    """Returns the sound of a small metal disc. Its overtones aren't harmonic."""
    time = time_axis(seconds)
    random = np.random.default_rng(seed)
    sound = np.zeros(len(time))
    for ratio, strength in ((1, 1), (1.51, 0.5), (2.32, 0.6), (2.9, 0.3), (3.86, 0.3), (5.1, 0.2)):
        overtone = np.sin(2 * np.pi * frequency * ratio * time + random.uniform(0, 6))
        sound += strength * overtone * decay(time, seconds / 5 / ratio ** 0.7)
    return sound * fade_in(time, 0.0015)


def knock(seconds: float, low: float, high: float, ring: float, seed: int) -> np.ndarray:
    """Returns a short, dry stroke on wood or paper."""
    return band(white_noise(seconds, seed), low, high) * decay(time_axis(seconds), ring)


def creak(seconds: float) -> np.ndarray:
    """Returns the sound of an old door."""
    time = time_axis(seconds)
    hinge = sine(95 + 60 * time / seconds + 9 * np.sin(2 * np.pi * 23 * time))
    return band(np.tanh(3 * hinge), 200, 1800) * np.sin(np.pi * time / seconds) ** 2


def glitter(bells: int, seconds: float, lowest: int = 91) -> np.ndarray:
    """Returns tiny bells that climb, each from another direction."""
    random = np.random.default_rng(3)
    track = np.zeros((int((seconds + 1.7) * SAMPLE_RATE), 2))
    climb = np.linspace(0, min(bells, 9), bells) + random.uniform(-1, 1, bells)
    for i, step in enumerate(np.clip(climb, 0, 9).astype(int)):
        bell = glass_bell(pentatonic(lowest, step), 0.1, loudness=random.uniform(0.3, 0.8))
        position = random.uniform(-0.8, 0.8)
        add_at(track, pan(bell, position), seconds * i / bells + random.uniform(0, 0.012))
    return track


def applause(seconds: float, people: int) -> np.ndarray:
    """Returns the applause of a small audience. Everyone claps at their own pace."""
    random = np.random.default_rng(9)
    claps = []
    for i, frequency in enumerate(random.uniform(900, 2600, 24)):
        clap = white_noise(0.05, seed=40 + i) * decay(time_axis(0.05), random.uniform(0.004, 0.009))
        claps.append(band(clap, 0.6 * frequency, 1.7 * frequency))

    track = np.zeros((int((seconds + 0.3) * SAMPLE_RATE), 2))
    for _ in range(people):
        time = random.uniform(0, 0.3)
        pace = random.uniform(0.17, 0.27)
        position = random.uniform(-0.9, 0.9)
        closeness = random.uniform(0.25, 1)
        while time < seconds:
            volume = min(time / 0.25, 1) * min((seconds - time) / (0.6 * seconds), 1)
            clap = claps[random.integers(len(claps))]
            add_at(track, pan(0.5 * closeness * volume * clap, position), time)
            time += pace * random.uniform(0.9, 1.1)
    return track
