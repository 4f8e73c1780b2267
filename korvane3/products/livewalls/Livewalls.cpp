/*
 * Registers the Livewalls line and holds the tables from which its settings and output settings
 * are built. The registration is made when the program's static objects are set up, and the
 * constructors below pass the tables to their base classes.
 */
#include <korvane3/products/livewalls/Livewalls.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>

static const ProductLine::Registration line
{ {
    .type = kLivewalls, .name = "Livewalls", .facadeName = "Livewalls", .create = newFacade<KvLivewallsFacade>,
    .browse = { .holds = "Animated backgrounds",
                .section = "Animations", .cellWidth = 217, .cellHeight = 144, .dragImage = "lw_icon_dragdrop", .treeLogo = "lw_tree_logo" },
    .logWordOfFailures = "SQ"
} };

// There are two canvases, SD first and then HD; each label repeats the size, the rate and the
// ratio of its entry, so they must be changed together.
static const SettingsRow defaults { .canvases = { { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)", "SD" },
                                                  { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)", "HD" } }, .shrinksPal = true,
                                    .crossDissolveEditable = true };
static const SettingsLayout settingsLayout { .tagNumber = kLivewalls, .accepted = { kLivewalls, kSnapreel }, .variantWord = "Livewalls-" };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvLivewallsSettings::KvLivewallsSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvLivewallsItemOutputSettings::KvLivewallsItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
