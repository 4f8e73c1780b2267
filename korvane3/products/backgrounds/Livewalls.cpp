/*
 * Describes the Livewalls line to the shared settings classes through constant tables: default
 * canvases in SD and HD, the layout of stored settings and that of output settings. The two
 * constructors only pass these on.
 */
#include <korvane3/products/backgrounds/Livewalls.h>

static const SettingsRow defaults { .canvases = { { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)", "SD" },
                                                  { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)", "HD" } }, .shrinksPal = true };
static const SettingsLayout settingsLayout { .tagNumber = kLivewalls, .accepted = { kLivewalls, kSnapreel }, .variantWord = "Livewalls-" };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvLivewallsSettings::KvLivewallsSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvLivewallsItemOutputSettings::KvLivewallsItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
