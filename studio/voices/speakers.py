"""The people who speak and sing in the game. See "Record a voice" in README.md."""
from sound.speaker import Speaker

SPEAKERS = {
    # Sunny
    "honomi": Speaker({"alpha": 0.85, "tebukuro": 0.15}, change=(60, 2.2),
                      pitch=335, tape_speed=1.06, liveliness=1.5, pace=1.08, rise=4),
    # Dreamy, doesn't talk much
    "yorune": Speaker({"gongitsune": 0.59, "alpha": 0.41}, change=(642, 2.1),
                      pitch=242, tape_speed=1.01, liveliness=0.85, pace=0.9, rise=0),
    # Quick
    "yuzuha": Speaker({"alpha": 0.94, "tebukuro": 0.06}, change=(196, 2.3),
                      pitch=300, tape_speed=1.05, liveliness=1.5, pace=1.08, rise=3),
    # Slow and soft
    "minamo": Speaker({"alpha": 0.67, "tebukuro": 0.33}, change=(101, 1.2), manner="nezumi",
                      pitch=308, tape_speed=1.09, liveliness=1.05, pace=0.92, rise=2),
    # Solemn
    "sumika": Speaker({"alpha": 0.89, "gongitsune": 0.11}, change=(450, 1.6),
                      pitch=235, tape_speed=0.99, liveliness=1.25, pace=0.95, rise=-1),
    # Caring
    "konoha": Speaker({"alpha": 0.5, "nezumi": 0.5}, change=(313, 1.6),
                      pitch=285, tape_speed=1.01, liveliness=1.25, pace=1, rise=2.5),
    # Dry and calm
    "yukiha": Speaker({"alpha": 0.64, "kumo": 0.25, "tebukuro": 0.11}, change=(323, 1.7),
                      pitch=250, tape_speed=1.06, liveliness=0.75, pace=1, rise=0),
    # A lady from a ballroom
    "towane": Speaker({"alpha": 1}, change=(764, 1.5),
                      pitch=322, tape_speed=1.01, liveliness=1.5, pace=0.98, rise=3.5),
    # The youngest
    "hiyono": Speaker({"nezumi": 0.48, "alpha": 0.35, "tebukuro": 0.17}, change=(600, 2),
                      pitch=385, tape_speed=1.16, liveliness=1.5, pace=1.05, rise=4.5),
    # Precise and fast
    "azumi": Speaker({"kumo": 0.71, "alpha": 0.29}, change=(552, 2),
                     pitch=270, tape_speed=1.01, liveliness=1.1, pace=1.18, rise=1.5),
    # Proud
    "kureha": Speaker({"alpha": 0.75, "kumo": 0.25}, change=(472, 1.8),
                      pitch=250, tape_speed=0.95, liveliness=1.45, pace=1.08, rise=1.5),
    # Polite
    "yotsuha": Speaker({"gongitsune": 0.45, "nezumi": 0.34, "alpha": 0.21}, change=(885, 2.3),
                       pitch=298, tape_speed=1.03, liveliness=1.2, pace=1, rise=2),
    # As if from a dream
    "chitose": Speaker({"tebukuro": 0.47, "alpha": 0.3, "nezumi": 0.23}, change=(837, 1.5),
                       pitch=345, tape_speed=1.06, liveliness=1, pace=0.9, rise=1.5),
    # Always at full speed
    "mahiru": Speaker({"alpha": 0.55, "kumo": 0.45}, change=(567, 1.4),
                      pitch=285, tape_speed=1.05, liveliness=1.6, pace=1.1, rise=3.5),
    # The guide, a small pink sheep
    "mofu": Speaker({"tebukuro": 0.51, "alpha": 0.26, "nezumi": 0.23}, change=(82, 2.1),
                    pitch=420, tape_speed=1.23, liveliness=1.4, pace=1.05, rise=4),
    # The goat who runs the shop
    "yagi": Speaker({"kumo": 1}, change=(0, 0),
                    pitch=175, tape_speed=1.05, liveliness=1.3, pace=0.95, rise=2),
}
