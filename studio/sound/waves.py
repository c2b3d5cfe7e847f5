"""Waveforms, noise, envelopes and filters. Sounds are arrays of samples: mono, or with a column for each speaker."""
import numpy as np
from scipy import signal

SAMPLE_RATE = 44100


def frequency(pitch: float) -> float:
    """Returns the frequency of a pitch in Hz."""
    return 440 * 2 ** ((pitch - 69) / 12)


def time_axis(seconds: float) -> np.ndarray:
    """Returns the time of each sample in seconds."""
    return np.arange(int(seconds * SAMPLE_RATE)) / SAMPLE_RATE


def white_noise(seconds: float, seed: int) -> np.ndarray:
    return np.random.default_rng(seed).uniform(-1, 1, int(seconds * SAMPLE_RATE))


def phase_angle(frequencies: np.ndarray) -> np.ndarray:
    """Returns the angle of a sine wave that follows a changing frequency."""
    return 2 * np.pi * np.cumsum(frequencies) / SAMPLE_RATE


def sine(frequencies: np.ndarray) -> np.ndarray:
    return np.sin(phase_angle(frequencies))


def sawtooth(frequencies: np.ndarray, phase: float = 0) -> np.ndarray:
    """Returns a sawtooth wave. Its jumps are rounded (PolyBLEP), because sharp ones cause aliasing."""
    step = frequencies / SAMPLE_RATE
    position = (phase + np.cumsum(step)) % 1
    after_jump = position / step
    before_jump = (position - 1) / step

    wave = 2 * position - 1
    wave -= np.where(position < step, 2 * after_jump - after_jump ** 2 - 1, 0)
    wave -= np.where(position > 1 - step, before_jump ** 2 + 2 * before_jump + 1, 0)
    return wave


def pulse(frequencies: np.ndarray, width: float, phase: float = 0) -> np.ndarray:
    """Returns a pulse wave, which is the difference of two sawtooth waves."""
    return 0.7 * (sawtooth(frequencies, phase) - sawtooth(frequencies, phase + width))


def band(sound: np.ndarray, low: float = 0, high: float = 0, order: int = 2) -> np.ndarray:
    """Removes what is below and above these frequencies. 0 means no limit."""
    if low:
        sound = signal.sosfilt(signal.butter(order, low, "highpass", fs=SAMPLE_RATE, output="sos"), sound, axis=0)
    if high:
        sound = signal.sosfilt(signal.butter(order, high, "lowpass", fs=SAMPLE_RATE, output="sos"), sound, axis=0)
    return sound


def decay(time: np.ndarray, seconds: float) -> np.ndarray:
    """Returns an exponential decay to 37% in the given time."""
    return np.exp(-time / seconds)


def fade_in(time: np.ndarray, seconds: float) -> np.ndarray:
    return np.clip(time / seconds, 0, 1)


def fade_out(time: np.ndarray, end: float, seconds: float) -> np.ndarray:
    """Returns a linear fade that reaches 0 at the end."""
    return np.clip((end - time) / seconds, 0, 1)


def envelope(held: float, attack: float, decay_time: float, sustain: float, release: float) -> np.ndarray:
    """Returns the volume of a note whose key is held for some seconds and then released."""
    time = time_axis(held + release)
    decayed = sustain + (1 - sustain) * decay(np.maximum(time - attack, 0), decay_time)
    return fade_in(time, attack) * decayed * fade_out(time, held + release, release) ** 2
