"""Synthesized drums. Each function returns one stroke with a loudness from 0 to 1."""
import numpy as np

from .waves import band, decay, fade_in, fade_out, time_axis, white_noise


def falling_sine(time: np.ndarray, frequency: float, fall: float, seconds: float) -> np.ndarray:
    """Returns a sine that starts higher by `fall` Hz and slides down, like the skin of a drum."""
    return np.sin(2 * np.pi * (frequency * time + fall * seconds * (1 - decay(time, seconds))))


def kick(loudness: float) -> np.ndarray:
    length = 0.32
    time = time_axis(length)
    skin = falling_sine(time, 49, fall=150, seconds=0.032) * decay(time, 0.13)
    beater = band(white_noise(length, seed=3), 1800, 7000) * decay(time, 0.004)
    return np.tanh(1.5 * (skin + 0.22 * beater)) * fade_out(time, length, 0.04) * loudness * 0.8


def snare(loudness: float) -> np.ndarray:
    length = 0.3
    time = time_axis(length)
    skin = falling_sine(time, 188, fall=80, seconds=0.02) * decay(time, 0.06)
    wires = band(white_noise(length, seed=5), 1300, 11000) * decay(time, 0.085)
    return (0.55 * skin + 0.8 * wires) * fade_out(time, length, 0.05) * loudness * 0.5


def clap(loudness: float) -> np.ndarray:
    """Returns three quick claps and their echo."""
    length = 0.28
    time = time_axis(length)
    volume = np.where(time >= 0.03, decay(time - 0.03, 0.07), 0)
    for start in (0, 0.011, 0.022):
        volume += 0.6 * np.where(time >= start, decay(time - start, 0.006), 0)
    return band(white_noise(length, seed=8), 900, 9000) * volume * fade_out(time, length, 0.05) * loudness * 0.45


def hat(loudness: float, ring: float = 0.035) -> np.ndarray:
    """Returns a hi-hat: metal that vibrates at frequencies without a common pitch."""
    length = 6 * ring
    time = time_axis(length)
    metal = sum(np.sign(np.sin(2 * np.pi * tone * time)) for tone in (2043, 3057, 3663, 4137, 5429, 6781)) / 6
    sound = band(metal + 0.9 * white_noise(length, seed=11), 7200, 15000, order=4)
    return sound * decay(time, ring) * fade_in(time, 0.001) * loudness * 0.24


def open_hat(loudness: float) -> np.ndarray:
    return hat(loudness, ring=0.12)


def shaker(loudness: float) -> np.ndarray:
    length = 0.11
    time = time_axis(length)
    return band(white_noise(length, seed=17), 5000, 12000) * np.sin(np.pi * time / length) ** 2 * loudness * 0.25


def riser(loudness: float, length: float) -> np.ndarray:
    """Returns noise that becomes louder and brighter, to announce the next section."""
    time = time_axis(length)
    progress = time / length
    noise = white_noise(length, seed=23)
    sound = band(noise, 600, 2500) * (1 - progress) + band(noise, 4000, 12000) * progress
    return sound * progress ** 2 * fade_out(time, length, 0.02) * loudness * 0.25


DRUMS = {"kick": kick, "snare": snare, "clap": clap, "hat": hat, "openhat": open_hat, "shaker": shaker}
