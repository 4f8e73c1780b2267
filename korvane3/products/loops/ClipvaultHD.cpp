#include <korvane3/products/loops/ClipvaultHD.h>

static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)" } }, .zoom = 25, .halvedAt60 = false,
                                    .crossDissolveEditable = false };
static const SettingsLayout settingsLayout { .tagNumber = kClipvaultHD, .accepted = { kClipvaultHD } };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvClipvaultHDSettings::KvClipvaultHDSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvClipvaultHDItemOutputSettings::KvClipvaultHDItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
