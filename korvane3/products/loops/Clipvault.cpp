/*
 * Registers the Clipvault line with its browser texts, its wizard and the link to its previews,
 * and holds the tables for its settings. The registration runs while static objects are set up;
 * the two constructors hand the tables to their base classes.
 */
#include <korvane3/products/loops/Clipvault.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

static const ProductLine::Registration line
{ {
    .type = kClipvault, .facadeName = "Clipvault", .create = newFacade<KvClipvaultFacade>,
    .browse = { .holds = "Film clips that loop",
                .cellWidth = 164, .cellHeight = 144, .dragImage = "cvt_icon_verysml_star", .treeLogo = "CVT",
                .wizard = { .item = "Open in Clipvault Wizard...", .command = "Clipvault Wizard...", .commandNumber = 64,
                            .kindOfItem = "a clip" } },
    .preview = { .link = &KvPathsManager::ClipvaultPreviewsURL }
} };

// The one canvas is in standard definition, and its label repeats the numbers before it, so both
// must be kept alike.
static const SettingsRow defaults { .canvases = { { 720, 480, 29.97, 0.9, "720 X 480 NTSC (29.97)(0.9)" } }, .zoom = 50,
                                    .takesRate = false, .crossDissolveEditable = true };
static const SettingsLayout settingsLayout { .tagNumber = kClipvault, .accepted = { kClipvault } };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvClipvaultSettings::KvClipvaultSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvClipvaultItemOutputSettings::KvClipvaultItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
