/*
 * Registers the ClipvaultHD line and holds the tables for its settings and output. Besides the
 * texts and pictures of the browser, the entry sets up a library view with its own thumbnail size
 * and columns. The constructors pass the tables to their base classes.
 */
#include <korvane3/products/loops/ClipvaultHD.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>

// From FileName on, the columns come in the same order as the headings of ClipvaultHDPage, so a
// change to one list should be compared with the other.
static const ProductLine::Registration line
{ {
    .type = kClipvaultHD, .facadeName = "ClipvaultHD", .create = newFacade<KvClipvaultHDFacade>,
    .browse = { .holds = "Film clips that loop",
                .cellWidth = 217, .cellHeight = 144, .dragImage = "cvthd_icon_verysml_star", .treeLogo = "CVTHD",
                .view = LineView::thumbnailsAtFirst, .libraryBrowser = true, .showsSearchResults = true,
                .thumbnails = ThumbnailView { 213, 3, true, 213 },
                .columns = { "LED", "Icon", "FileName", "DiscID", "Description", "ContentType", "Duration", "SourceResolution",
                             "Volume" } },
    .preview = { .link = &KvPathsManager::CVTHDPreviewURL },
    .catalog = { .keepsSourceSize = true },
    .install = { .progressPage = true, .posterFillsPage = true },
    .logWord = "Clipvault"
} };

// The single canvas is 1920 by 1080, and its label states the same numbers again.
static const SettingsRow defaults { .canvases = { { 1920, 1080, 29.97, 1.0, "1920 X 1080 NTSC (29.97)(1.0)" } }, .zoom = 25,
                                    .halvedAt60 = false };
static const SettingsLayout settingsLayout { .tagNumber = kClipvaultHD, .accepted = { kClipvaultHD } };
static constexpr OutputLayout outputLayout { .presetAgain = true };

KvClipvaultHDSettings::KvClipvaultHDSettings() : LineSettingsOf (defaults, settingsLayout) {}
KvClipvaultHDItemOutputSettings::KvClipvaultHDItemOutputSettings() : LineOutputSettingsOf (outputLayout) {}
