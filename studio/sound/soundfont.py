"""Plays the sampled instruments of the General MIDI sound font."""
import subprocess
from pathlib import Path
from tempfile import TemporaryDirectory

import mido
import numpy as np

from . import SOUND_FONT
from .note import BAR, BEAT, Note
from .waves import SAMPLE_RATE

TICKS_PER_SIXTEENTH = 120
DRUM_CHANNEL = 9

SETTINGS = {
    "audio.file.type": "raw",
    "audio.file.format": "float",
    "synth.sample-rate": SAMPLE_RATE,
    "synth.gain": 0.7,
    "synth.polyphony": 256,
    "synth.reverb.active": 0,
    "synth.chorus.active": 0,
    "synth.dynamic-sample-loading": 1,
}

# In the order of General MIDI, without its synthesizers and noises
INSTRUMENTS = """
    piano bright-piano electric-grand honky-tonk electric-piano fm-piano harpsichord clavinet
    celesta glockenspiel music-box vibraphone marimba xylophone tubular-bells dulcimer
    drawbar-organ percussive-organ rock-organ church-organ reed-organ accordion harmonica bandoneon
    nylon-guitar steel-guitar jazz-guitar clean-guitar muted-guitar overdriven-guitar distorted-guitar guitar-harmonics
    acoustic-bass finger-bass pick-bass fretless-bass slap-bass pop-bass synth-bass rubber-bass
    violin viola cello contrabass tremolo-strings pizzicato harp timpani
    strings slow-strings synth-strings soft-strings choir voices synth-voice orchestra-hit
    trumpet trombone tuba muted-trumpet french-horn brass synth-brass soft-brass
    soprano-sax alto-sax tenor-sax baritone-sax oboe english-horn bassoon clarinet
    piccolo flute recorder pan-flute bottle shakuhachi tin-whistle ocarina
""".split()

DRUM_KITS = {"standard-kit": 0, "room-kit": 8, "power-kit": 16, "jazz-kit": 32, "brush-kit": 40}

DRUMS = {
    "kick": 36, "stick": 37, "snare": 38, "clap": 39, "hat": 42, "openhat": 46,
    "deeptom": 41, "floortom": 43, "lowtom": 45, "midtom": 47, "hightom": 50,
    "crash": 49, "splash": 55, "ride": 51, "tambourine": 54, "cowbell": 56, "triangle": 81, "sleighbells": 83,
    "highbongo": 60, "lowbongo": 61, "conga": 63, "cabasa": 69, "block": 76, "lowblock": 77,
}


def play_sampled(instrument: str, notes: list[Note], tempo: float) -> np.ndarray:
    """Plays notes with an instrument, or strokes on a drum kit. Returns stereo sound."""
    if instrument in DRUM_KITS:
        program, channel = DRUM_KITS[instrument], DRUM_CHANNEL
        notes = [note._replace(pitch=DRUMS[note.pitch]) for note in notes]
    else:
        program, channel = INSTRUMENTS.index(instrument), 0

    with TemporaryDirectory() as folder:
        score, sound = Path(folder, "notes.mid"), Path(folder, "sound.raw")
        create_midi(notes, tempo, program, channel).save(score)
        command = ["fluidsynth", "--no-midi-in", "--no-shell", "--quiet", f"--fast-render={sound}"]
        for name, value in SETTINGS.items():
            command += ["-o", f"{name}={value}"]
        subprocess.run([*command, SOUND_FONT, score], check=True, capture_output=True)
        return np.fromfile(sound, "<f4").astype(float).reshape(-1, 2)


def create_midi(notes: list[Note], tempo: float, program: int, channel: int) -> mido.MidiFile:
    messages = []
    for note in notes:
        start = round(note.start * TICKS_PER_SIXTEENTH)
        end = round((note.start + note.length) * TICKS_PER_SIXTEENTH) - 4
        velocity = min(max(round(127 * note.loudness), 1), 127)
        messages.append(mido.Message("note_on", time=start, channel=channel, note=note.pitch, velocity=velocity))
        messages.append(mido.Message("note_off", time=max(end, start + 1), channel=channel, note=note.pitch))

    track = mido.MidiTrack()
    track.append(mido.MetaMessage("set_tempo", tempo=mido.bpm2tempo(tempo)))
    track.append(mido.Message("program_change", channel=channel, program=program))
    time = 0
    for message in sorted(messages, key=lambda message: (message.time, message.type, message.note)):
        track.append(message.copy(time=message.time - time))
        time = message.time

    # Lets the last notes ring
    track.append(mido.MetaMessage("end_of_track", time=BAR * TICKS_PER_SIXTEENTH))
    return mido.MidiFile(type=0, ticks_per_beat=BEAT * TICKS_PER_SIXTEENTH, tracks=[track])
