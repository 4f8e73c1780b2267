#include <korvane3/products/loops/Clipvault.h>

static const SettingsRow defaults { .canvases = { { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)" } }, .zoom = 50, .takesRate = false };
static const SettingsLayout settingsLayout { .tagNumber = kClipvault, .accepted = { kClipvault } };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvClipvaultSettings::KvClipvaultSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvClipvaultItemOutputSettings::KvClipvaultItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
