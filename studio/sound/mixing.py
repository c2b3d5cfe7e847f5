"""Mixing and mastering of stereo sounds."""
import numpy as np
from numpy.lib.stride_tricks import sliding_window_view
from scipy import signal
from scipy.ndimage import maximum_filter1d, uniform_filter1d

from .waves import SAMPLE_RATE, band, decay, fade_in, time_axis

PEAK_BLOCK = 32  # samples


def gain(decibels: float | np.ndarray) -> float | np.ndarray:
    return 10 ** (decibels / 20)


def pan(sound: np.ndarray, position: float = 0) -> np.ndarray:
    """Moves a mono or stereo sound between left (-1) and right (1) without changing its loudness."""
    angle = (position + 1) * np.pi / 4
    speakers = np.array([np.cos(angle), np.sin(angle)])
    return (sound[:, None] if sound.ndim == 1 else sound) * speakers * np.sqrt(2)


def add_at(track: np.ndarray, sound: np.ndarray, seconds: float):
    """Adds a sound to a track. What exceeds the end of the track is lost."""
    target = track[round(seconds * SAMPLE_RATE):][:len(sound)]
    target += sound[:len(target)]


def reverb(sound: np.ndarray, seconds: float) -> np.ndarray:
    """Returns the echo of a small, bright hall. It is made of noise in which the high frequencies fade first."""
    time = time_axis(seconds)
    random = np.random.default_rng(4)
    delay = np.zeros(int(0.018 * SAMPLE_RATE))
    speakers = []
    for _ in range(2):
        noise = random.standard_normal(len(time))
        low = band(noise, 250, 2500) * decay(time, seconds / 5)
        high = band(noise, 2500, 9000) * decay(time, seconds / 9)
        speakers.append(np.concatenate([delay, (low + 0.7 * high) * fade_in(time, 0.01)]))

    hall = np.stack(speakers, axis=1)
    hall *= 0.9 / np.sqrt((hall ** 2).sum(axis=0))
    return signal.fftconvolve(sound, hall, axes=0)[:len(sound)]


def hearing_power(sound: np.ndarray) -> np.ndarray:
    """Returns the power of each sample, weighted like human hearing (K-weighting of ITU-R BS.1770 for 44.1 kHz)."""
    head = signal.lfilter([1.53084123, -2.65097999, 1.16907559], [1, -1.66365511, 0.71259596], sound, axis=0)
    weighted = signal.lfilter([1, -2, 1], [1, -1.98916967, 0.98919904], head, axis=0)
    return (weighted ** 2).sum(axis=1)


def level(sound: np.ndarray, seconds: float) -> np.ndarray:
    """Returns the volume of a mono sound, averaged over a short time around each sample."""
    return np.sqrt(uniform_filter1d(sound ** 2, int(seconds * SAMPLE_RATE)).clip(0))


def to_lufs(power: float | np.ndarray) -> float | np.ndarray:
    return -0.691 + 10 * np.log10(np.maximum(power, 1e-12))


def loudness(sound: np.ndarray) -> float:
    """Returns the loudness of a whole piece in LUFS (ITU-R BS.1770). Quiet passages don't count."""
    window, step = int(0.4 * SAMPLE_RATE), int(0.1 * SAMPLE_RATE)
    power = hearing_power(sound)
    power = np.pad(power, (0, max(window - len(power), 0)))
    power = sliding_window_view(power, window)[::step].mean(axis=1)
    power = power[to_lufs(power) > -70]
    power = power[to_lufs(power) > to_lufs(power.mean()) - 10]
    return to_lufs(power.mean())


def highest_loudness(sound: np.ndarray) -> float:
    """Returns the loudness of the loudest 0.1 seconds."""
    window = SAMPLE_RATE // 10
    return to_lufs(np.convolve(hearing_power(sound), np.ones(window) / window).max())


def peaks(sound: np.ndarray) -> np.ndarray:
    """Returns the highest value in each block, including peaks between two samples."""
    finer = np.abs(signal.resample_poly(sound, 4, 1, axis=0)).reshape(len(sound), -1).max(axis=1)
    return np.pad(finer, (0, -len(finer) % PEAK_BLOCK)).reshape(-1, PEAK_BLOCK).max(axis=1)


def limit(sound: np.ndarray, ceiling: float) -> np.ndarray:
    """Lowers the volume shortly before each peak above the ceiling (in dB), and lets it recover slowly."""
    excess = np.log(np.maximum(maximum_filter1d(peaks(sound), 9) / gain(ceiling), 1))
    recovery = np.exp(-PEAK_BLOCK / (0.08 * SAMPLE_RATE))
    reduction = np.empty_like(excess)
    current = 0
    for block, needed in enumerate(excess):
        current = max(needed, current * recovery)
        reduction[block] = current

    volume = np.exp(-uniform_filter1d(reduction, 5, mode="nearest"))
    block_centers = (np.arange(len(volume)) + 0.5) * PEAK_BLOCK
    return sound * np.interp(np.arange(len(sound)), block_centers, volume)[:, None]


def compress(sound: np.ndarray, threshold: float) -> np.ndarray:
    """Halves the loudness (in dB) above the threshold, so that the instruments sound like one band."""
    power = uniform_filter1d((sound ** 2).mean(axis=1), int(0.15 * SAMPLE_RATE), mode="nearest")
    excess = np.maximum(10 * np.log10(power + 1e-9) - threshold, 0)
    return sound * gain(-excess / 2)[:, None]


def master(sound: np.ndarray, target: float) -> np.ndarray:
    """Brings a piece to the target loudness in LUFS, without peaks above -1.5 dB."""
    change = target - loudness(sound)
    for _ in range(3):
        # The limiter takes some loudness away.
        change += target - loudness(limit(sound * gain(change), -1.5))
    return limit(sound * gain(change), -1.5)


def fade_away(sound: np.ndarray) -> np.ndarray:
    """Fades out the echo at the end of a piece."""
    fade = int(0.6 * SAMPLE_RATE)
    return np.concatenate([sound[:-fade], sound[-fade:] * np.linspace(1, 0, fade)[:, None] ** 2])
