"""Effects of stories."""
from sound.effect import Layers, effect
from sound.phrases import melody

# Start and length of the whistle's notes in seconds. The last one is late.
WHISTLE = [(0, 0.75), (0.95, 0.2), (1.3, 0.2), (2.15, 1.1)]


@effect("SE_WHISTLE", seconds=3.6, loudness=-15, hall=0.4, fade=0.2)
def ship_whistle(sound: Layers):
    """A ship far out at sea answers a song."""
    for name in ["G3", "D4"]:
        tune = melody(" ".join([name] * len(WHISTLE)), WHISTLE, 0.8)
        sound.play("reed-organ", tune, level=0.6)
        sound.play("soft-brass", tune, level=1)
