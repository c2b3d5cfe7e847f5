"""Reads and writes Ogg Vorbis files."""
import subprocess
from io import BytesIO
from pathlib import Path

import numpy as np
from scipy.io import wavfile

from .settings import Mistake
from .waves import SAMPLE_RATE

MAX_SAMPLE = 32767


def write_ogg(path: Path, sound: np.ndarray):
    """Writes a file that depends on nothing but the sound."""
    random = np.random.default_rng(0)
    dither = random.uniform(-0.5, 0.5, sound.shape) + random.uniform(-0.5, 0.5, sound.shape)
    samples = np.clip(np.round(sound * MAX_SAMPLE + dither), -MAX_SAMPLE - 1, MAX_SAMPLE).astype(np.int16)
    wave = BytesIO()
    wavfile.write(wave, SAMPLE_RATE, samples)
    command = ["oggenc", "--quiet", "--quality=2", "--serial=1", f"--output={path}", "-"]
    if subprocess.run(command, input=wave.getvalue()).returncode != 0:
        raise Mistake(f"Can't write {path}")


def read_ogg(path: Path) -> np.ndarray:
    """Returns the sound as stereo."""
    wave = subprocess.run(["oggdec", "--quiet", "--output=-", path], stdout=subprocess.PIPE, check=True).stdout
    _, samples = wavfile.read(BytesIO(wave))
    return samples.reshape(len(samples), -1) / MAX_SAMPLE * np.ones(2)
