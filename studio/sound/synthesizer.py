"""Synthesized instruments. Lengths are in seconds, and the loudness is from 0 to 1."""
import numpy as np

from .waves import (SAMPLE_RATE, band, decay, envelope, fade_in, fade_out, frequency, phase_angle, pulse, sawtooth,
                    sine, time_axis, white_noise)


def vibrato(pitch: int, seconds: float, depth: float, rate: float, delay: float) -> np.ndarray:
    """Returns frequencies that start to swing after a delay. The depth is in half steps."""
    time = time_axis(seconds)
    swing = np.clip((time - delay) / 0.25, 0, 1) * np.sin(2 * np.pi * rate * time)
    return frequency(pitch) * 2 ** (depth / 12 * swing)


def steady(pitch: int, seconds: float) -> np.ndarray:
    return np.full(int(seconds * SAMPLE_RATE), frequency(pitch))


def detuned_sawtooths(frequencies: np.ndarray, cents: tuple[int, ...], phase_step: float) -> np.ndarray:
    """Returns several sawtooth waves that are slightly out of tune, which sounds wide."""
    return sum(sawtooth(frequencies * 2 ** (cent / 1200), i * phase_step) for i, cent in enumerate(cents))


def soften(sound: np.ndarray, highest: float, seconds: float) -> np.ndarray:
    """Lets a bright attack turn dull, like a filter that closes."""
    brightness = decay(np.arange(len(sound)) / SAMPLE_RATE, seconds)
    return band(sound, high=highest) * (1 - brightness) + sound * brightness


def synth_lead(pitch: int, length: float, loudness: float) -> np.ndarray:
    release = 0.12
    tone = vibrato(pitch, length + release, depth=0.22, rate=5.6, delay=0.22)
    sound = sawtooth(tone * 1.0035) + sawtooth(tone * 0.9965, 0.3) + 0.8 * pulse(tone, 0.35, 0.1) + 0.5 * sine(tone)
    sound = soften(band(sound, high=7500), 2600 + 1800 * loudness, 0.12)
    volume = envelope(length, attack=0.006, decay_time=0.25, sustain=0.72, release=release)
    return sound * volume * loudness * 0.22


def synth_pluck(pitch: int, length: float, loudness: float) -> np.ndarray:
    """Returns a short note that always has the same length."""
    tone = steady(pitch, 0.5)
    sound = sawtooth(tone * 1.002) + pulse(tone * 0.998, 0.4, 0.2)
    sound = soften(band(sound, high=8000), 900, 0.05)
    volume = envelope(0.05, attack=0.002, decay_time=0.14, sustain=0, release=0.45)
    return sound * volume * loudness * 0.3


def synth_saws(pitch: int, length: float, loudness: float) -> np.ndarray:
    release = 0.09
    sound = detuned_sawtooths(steady(pitch, length + release), (-17, -10, -4, 0, 5, 11, 18), 0.137)
    volume = envelope(length, attack=0.004, decay_time=0.3, sustain=0.7, release=release)
    return band(sound, 180, 6500) * volume * loudness * 0.09


def sub_bass(pitch: int, length: float, loudness: float) -> np.ndarray:
    release = 0.05
    tone = steady(pitch, length + release)
    sound = np.sin(2 * np.pi * frequency(pitch) * time_axis(length + release)) + 0.35 * band(sawtooth(tone), high=700)
    volume = envelope(length, attack=0.004, decay_time=0.4, sustain=0.8, release=release)
    return sound * volume * loudness * 0.4


def glass_bell(pitch: int, length: float, loudness: float) -> np.ndarray:
    """Returns a bell that always rings for the same time. Its attack is made by frequency modulation."""
    seconds = 1.6
    time = time_axis(seconds)
    angle = 2 * np.pi * frequency(pitch) * time

    # High notes are modulated less, because their overtones would exceed what the sample rate can represent.
    headroom = (SAMPLE_RATE / 2 / frequency(pitch) - 1) / 4
    modulation = 1.6 * loudness * min(1, headroom)

    sound = np.sin(angle + modulation * decay(time, 0.12) * np.sin(3.5 * angle))
    sound += 0.25 * np.sin(2.005 * angle) * decay(time, 0.3)
    return sound * decay(time, 0.38) * fade_in(time, 0.002) * fade_out(time, seconds, 0.1) * loudness * 0.4


def whistle(pitch: int, length: float, loudness: float) -> np.ndarray:
    release = 0.08
    angle = phase_angle(vibrato(pitch, length + release, depth=0.3, rate=5.2, delay=0.15))
    breath = band(white_noise(length + release, seed=pitch), 1500, 6000)
    sound = np.sin(angle) + 0.22 * np.sin(2 * angle) + 0.1 * np.sin(3 * angle) + 0.03 * breath
    volume = envelope(length, attack=0.018, decay_time=0.4, sustain=0.85, release=release)
    return sound * volume * loudness * 0.45


def ukulele(pitch: int, length: float, loudness: float) -> np.ndarray:
    """Returns a plucked nylon string in a wooden body. High overtones fade first."""
    tone = frequency(pitch)
    time = time_axis(min(length + 0.3, 1.5))
    string = np.zeros(len(time))
    for number in range(1, 22):
        overtone = tone * number * (1 + 0.00006 * number ** 2)
        if overtone > 10000:
            break
        strength = np.sin(0.21 * np.pi * number) / number ** (1.35 - 0.35 * loudness)
        fading = np.exp(-time * (2 + 0.6 * number + tone / 300))
        string += strength * np.sin(2 * np.pi * overtone * time + 1.7 * number) * fading

    string *= fade_in(time, 0.0015)
    fingernail = band(white_noise(1.5, seed=pitch)[:len(time)], 1500, 6000) * decay(time, 0.006)
    string += 0.05 * fingernail
    body = 0.7 * band(string, 210, 330) + 0.4 * band(string, 420, 560)

    damping = 0.12
    end = min(length, time[-1] - damping) + damping
    return (string + body) * fade_out(time, end, damping) ** 2 * loudness * 0.32


SYNTHESIZED = {
    "synth-lead": synth_lead,
    "synth-pluck": synth_pluck,
    "synth-saws": synth_saws,
    "sub-bass": sub_bass,
    "glass-bell": glass_bell,
    "whistle": whistle,
    "ukulele": ukulele,
}
