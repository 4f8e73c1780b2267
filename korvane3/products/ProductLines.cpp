/*
 * Builds the one list that says how each product line presents itself: which facade class serves
 * it, the size of its cells, its images, its view, its menu texts and its search function. No
 * facade is made while the list is built. A row carries just a creator function, supplied by the
 * small template before the table, and whoever holds the row calls it later with a ProductLine.
 * Lines that behave alike share a facade class and differ in the data of their rows, so adding or
 * adjusting such a line is a matter of data here and needs no new class.
 */
#include <korvane3/products/ProductLines.h>
#include <korvane3/products/animbench/KvAbkFacade.h>
#include <korvane3/products/backgrounds/Livewalls.h>
#include <korvane3/products/backgrounds/Swoopets.h>
#include <korvane3/products/backgrounds/SwoopetsHD.h>
#include <korvane3/products/counts/Tickfall.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/cutouts/Grainbench.h>
#include <korvane3/products/downloads/Downloads.h>
#include <korvane3/products/elements/Cutbench.h>
#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/products/figures/KvUmbraletsFacade.h>
#include <korvane3/products/layered/PictureLibrary.h>
#include <korvane3/products/lists/UserLists.h>
#include <korvane3/products/loops/Clipvault.h>
#include <korvane3/products/loops/ClipvaultHD.h>
#include <korvane3/products/loops/Kinetiles.h>
#include <korvane3/products/loops/Layerbench.h>
#include <korvane3/products/music/Noisewell.h>
#include <korvane3/products/music/Strumvault.h>
#include <korvane3/products/projects/Quickdeck.h>
#include <korvane3/products/songs/Tunecrate.h>
#include <korvane3/products/training/Training.h>
#include <korvane3/products/transitions/Slidewisps.h>
#include <korvane3/products/type/TzFonts.h>
#include <kit/web/KvPathsManager.h>

// Turns a facade class into a plain function of one signature, so that rows for unrelated classes
// can keep their creators in the same field. Facade must convert to KvFacade and be constructible
// from a const ProductLine&, or the row that names it doesn't compile. The line is handed on to
// the constructor because one class can serve several of them: KvSwoopetsFacade is named by both
// kSwoopets and kSnapreel, and QuickdeckFacade by five rows. The argument is what lets such
// objects differ. The caller owns the result, through a pointer to the base class.
template <typename Facade>
static std::unique_ptr<KvFacade> facade (const ProductLine& line)    { return std::make_unique<Facade> (line); }

// Shared text for the wizard field of kQuillora, kInkforms and kChapelvine, the three rows that
// use KvQuilloraFacade. They name an external editor where the other rows with this field name a
// wizard, which is why the field holds the whole phrase and not just a product's name. Kept in one
// place, the text can't drift apart between the three. It is a string literal and lives as long as
// the program, so a row may keep the bare pointer however often the list is copied.
static constexpr const char* layeredEditor = "Open in External Editor...";

// Each call builds a new vector, so a caller may change what it gets without touching another
// caller's list. No type and no facadeName occurs twice, and a new row should keep it so. The two
// need not resemble each other: kKinetiles goes by "Ktl", kInkforms by "Ikf" and kKinetilesPro by
// "Tickfall", so look a line up by its type when editing. Log words and logos do not identify a
// row: "Ktl" is the logWord of kKinetiles, kAnimbench and kUmbralets, and kLayerhum and kPsalmhum
// share the logo "LHM".
std::vector<ProductLine> getProductLines()
{
    // Standard C++ wants designators in the order in which ProductLine declares its members, so a
    // field added to a row goes at its declared place and not simply at the end. A field left out
    // takes its default from ProductLine: kCutbenchPro gives no cell size, kSlidewisps no tree
    // logo, kMyLists no images. Every row that sets search also sets showsSearchResults, but not
    // the reverse, as kAnimbench shows. The previewLink and search fields hold addresses of
    // members, so building the table looks nothing up. The rows are copied into the vector, so
    // ProductLine must stay copyable.
    return
    {
        { .type = kTzDownloads, .facadeName = "TzDownloads", .create = facade<TzDownloadFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Tz_download_icon_verysml_star", .treeLogo = "Tz_Downloads", .view = LineView::asDownloads, .sound = true,
          .showsSearchResults = true, .search = searchDownloads },
        { .type = kPlugIns, .facadeName = "PlugIns", .create = facade<TzDownloadFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Tz_download_icon_verysml_star", .treeLogo = "PlugIns", .view = LineView::inPlace, .showsSearchResults = true, .search = searchPlugIns },
        { .type = kTzTraining, .facadeName = "TzTraining", .create = facade<TzTrainingFacade>, .cellWidth = 164, .cellHeight = 144,
          .treeLogo = "Tz_Training", .view = LineView::inPlace },
        { .type = kSwoopets, .facadeName = "Swoopets", .create = facade<KvSwoopetsFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "sq_icon_verysml_star", .treeLogo = "SQ", .wizard = "Open in Swoopets SD Wizard...",
          .previewLink = &KvPathsManager::SwoopetsPreviewsURL, .logWordOfFailures = "SQ" },
        { .type = kSwoopetsHD, .facadeName = "SwoopetsHD", .create = facade<KvSwoopetsHDFacade>, .cellWidth = 217, .cellHeight = 144,
          .dragImage = "sqHd_icon_verysml_star", .treeLogo = "SQHD", .wizard = "Open in Swoopets HD Wizard...", .sound = true,
          .previewLink = &KvPathsManager::SwoopetsHDPreviewsURL, .cellLoop = CellLoop::always, .logWord = "SwoopetsHD", .logWordOfFailures = "SQHD" },
        { .type = kSnapreel, .facadeName = "Snapreel", .create = facade<KvSwoopetsFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "snapreel_icon_verysml_star", .treeLogo = "Snapreel",
          .previewLink = &KvPathsManager::SnapreelPreviewsURL, .logWordOfFailures = "SQ" },
        { .type = kLivewalls, .facadeName = "Livewalls", .create = facade<KvLivewallsFacade>, .cellWidth = 217, .cellHeight = 144,
          .dragImage = "lw_icon_dragdrop", .treeLogo = "lw_tree_logo", .logWordOfFailures = "SQ" },
        { .type = kClipvault, .facadeName = "Clipvault", .create = facade<KvClipvaultFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "cvt_icon_verysml_star", .treeLogo = "CVT", .wizard = "Open in Clipvault Wizard...",
          .previewLink = &KvPathsManager::ClipvaultPreviewsURL },
        { .type = kClipvaultHD, .facadeName = "ClipvaultHD", .create = facade<KvClipvaultHDFacade>, .cellWidth = 217, .cellHeight = 144,
          .dragImage = "cvthd_icon_verysml_star", .treeLogo = "CVTHD", .view = LineView::thumbnailsAtFirst, .libraryBrowser = true, .previewLink = &KvPathsManager::CVTHDPreviewURL, .showsSearchResults = true,
          .logWord = "Clipvault" },
        { .type = kCutbench, .facadeName = "Cbk", .create = facade<KvCbkFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK", .wizard = "Open in Cutbench Wizard...", .sound = true,
          .previewLink = &KvPathsManager::CBKPreviewsURL, .startsEmpty = true, .logWord = "Cbk" },
        { .type = kCutbenchPro, .facadeName = "Cutbench Pro", .create = facade<KvCbkProFacade>, .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK_ToolBox",
          .sound = true, .startsEmpty = true },
        { .type = kMoodbench, .facadeName = "Moodbench", .create = facade<KvCbkProFacade>, .dragImage = "cbk_icon_verysml_star", .treeLogo = "CBK_theme",
          .sound = true, .startsEmpty = true },
        { .type = kKinetiles, .facadeName = "Ktl", .create = facade<KvKtlFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "ktl_icon_verysml_star", .treeLogo = "KTL", .wizard = "Open in Kinetiles Wizard...", .sound = true,
          .previewLink = &KvPathsManager::KTLPreviewsURL, .startsEmpty = true, .cellLoop = CellLoop::always, .logWord = "Ktl" },
        { .type = kKinetilesPro, .facadeName = "Tickfall", .create = facade<KvTickfallFacade>, .dragImage = "Ktl/ktl_icon_verysml_star", .treeLogo = "KTL_pro",
          .wizard = "Open in Tickfalls Wizard...", .sound = true, .startsEmpty = true, .cellLoop = CellLoop::never, .logWord = "Tickfall" },
        { .type = kSlidewisps, .facadeName = "Slidewisps", .create = facade<KvSlidewispsFacade>, .dragImage = "slidewisps_icon_verysml_star",
          .wizard = "Open in Slidewisps Wizard...", .sound = true, .startsEmpty = true, .cellLoop = CellLoop::never },
        { .type = kLayerbench, .facadeName = "Layerbench", .create = facade<KvLBKFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "lbk_icon_verysml_star", .treeLogo = "LBK", .view = LineView::thumbnailsAtFirst, .libraryBrowser = true,
          .previewLink = &KvPathsManager::LBKPreviewURL, .showsSearchResults = true, .startsEmpty = true },
        { .type = kAnimbench, .facadeName = "Animbench", .create = facade<KvAbkFacade>, .cellWidth = 217, .cellHeight = 144,
          .dragImage = "abk_icon_verysml_star", .treeLogo = "ABK", .view = LineView::thumbnails, .libraryBrowser = true,
          .showsSearchResults = true, .startsEmpty = true, .logWord = "Ktl" },
        { .type = kUmbralets, .facadeName = "Umbralets", .create = facade<KvUmbraletsFacade>, .cellWidth = 217, .cellHeight = 144,
          .dragImage = "umb_dragicon", .treeLogo = "UMB_treepanellogo", .view = LineView::thumbnails, .libraryBrowser = true,
          .showsSearchResults = true, .logWord = "Ktl" },
        { .type = kQuickdeck, .facadeName = "Quickdeck", .create = facade<QuickdeckFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Quickdeck/qdeck_drag_icon", .treeLogo = "P&T", .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
          .search = QuickdeckFacade::search },
        { .type = kQuickdeckAE, .facadeName = "Quickdeck for AE", .create = facade<QuickdeckFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Quickdeck/qdeck_drag_icon", .treeLogo = "P&T", .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
          .search = QuickdeckFacade::search },
        { .type = kQuickdeckMotion, .facadeName = "Quickdeck for Motion", .create = facade<QuickdeckFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Quickdeck/qdeck_drag_icon", .treeLogo = "P&T", .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
          .search = QuickdeckFacade::search },
        { .type = kQuickdeckVegas, .facadeName = "Quickdeck for Sony Vegas Pro", .create = facade<QuickdeckFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Quickdeck/qdeck_drag_icon", .treeLogo = "P&T", .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
          .search = QuickdeckFacade::search },
        { .type = kQuickdeckPremiere, .facadeName = "Quickdeck for Adobe Premiere Pro", .create = facade<QuickdeckFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Quickdeck/qdeck_drag_icon", .treeLogo = "P&T", .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
          .search = QuickdeckFacade::search },
        { .type = kStrumvault, .facadeName = "Strumvault", .create = facade<KvStrumvaultFacade>, .dragImage = "svt_icon_verysml_star", .treeLogo = "SVT",
          .view = LineView::list, .wizard = "Open in Strumvault Wizard...", .sound = true },
        { .type = kNoisewell, .facadeName = "Noisewell", .create = facade<KvNoisewellFacade>, .dragImage = "music_icon_verysml_star", .treeLogo = "NWX",
          .view = LineView::list, .wizard = "Open in Noisewell Wizard...", .sound = true },
        { .type = kLayerhum, .facadeName = "Layerhum", .create = facade<KvLayerhumFacade>, .dragImage = "lhm_icon_verysml_star", .treeLogo = "LHM",
          .view = LineView::list, .sound = true },
        { .type = kPsalmhum, .facadeName = "Psalmhum", .create = facade<KvPsalmhumFacade>, .dragImage = "Layerhum/lhm_icon_verysml_star", .treeLogo = "LHM",
          .view = LineView::list, .sound = true },
        { .type = kTunecrate, .facadeName = "Tunecrate", .create = facade<TunecrateFacade>, .dragImage = "Tunecrate_drag", .treeLogo = "TC",
          .view = LineView::list, .libraryBrowser = true, .sound = true, .showsSearchResults = true, .search = TunecrateFacade::search },
        { .type = kQuillora, .facadeName = "Quillora", .create = facade<KvQuilloraFacade>, .cellWidth = 102, .cellHeight = 86,
          .dragImage = "qd_icon_verysml_star", .treeLogo = "QD",
          .wizard = layeredEditor, .previewLink = &KvPathsManager::QuilloraPreviewsURL, .showsSearchResults = true, .logWord = "Quillora", .logWordOfFailures = "QD" },
        { .type = kInkforms, .facadeName = "Ikf", .create = facade<KvQuilloraFacade>, .cellWidth = 102, .cellHeight = 86,
          .dragImage = "ikf_icon_verysml_star", .treeLogo = "IKF",
          .wizard = layeredEditor, .previewLink = &KvPathsManager::IKFPreviewsURL, .showsSearchResults = true, .logWord = "Quillora", .logWordOfFailures = "QD" },
        { .type = kChapelvine, .facadeName = "Chapelvine", .create = facade<KvQuilloraFacade>, .cellWidth = 102, .cellHeight = 86,
          .dragImage = "cvn_icon_verysml_star", .treeLogo = "CVN",
          .wizard = layeredEditor, .previewLink = &KvPathsManager::CVNPreviewsURL, .showsSearchResults = true, .logWord = "Quillora", .logWordOfFailures = "QD" },
        { .type = kShapebench, .facadeName = "Shapebench", .create = facade<PictureLibraryFacade>, .dragImage = "SBK_drag_icon", .treeLogo = "Sbk_tree_logo",
          .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true, .search = PictureLibraryFacade::search },
        { .type = kTextures, .facadeName = "Textures", .create = facade<PictureLibraryFacade>, .dragImage = "Texture_drag", .treeLogo = "Texture_tree_logo",
          .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true, .search = PictureLibraryFacade::search },
        { .type = kQuilloraCollections, .facadeName = "Quillora Collections", .create = facade<PictureLibraryFacade>, .dragImage = "QD2011_drag_icon", .treeLogo = "QD2011_tree_logo",
          .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true, .search = PictureLibraryFacade::search },
        { .type = kTzFonts, .facadeName = "TzFonts", .create = facade<LettrifyFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "Fonts_icon_verysml_star", .treeLogo = "Fonts", .view = LineView::thumbnails },
        { .type = kCutoutia, .facadeName = "Cutoutia", .create = facade<CutoutiaFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "cta_icon_verysml_star", .treeLogo = "Cutoutia", .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true,
          .search = CutoutiaFacade::search },
        { .type = kGrainbench, .facadeName = "Grainbench", .create = facade<GrainbenchFacade>, .cellWidth = 164, .cellHeight = 144,
          .dragImage = "GBK_icon_verysml_star", .treeLogo = "Grainbench", .view = LineView::thumbnails, .libraryBrowser = true, .showsSearchResults = true },
        { .type = kMyLists, .facadeName = "MyLists", .create = facade<KvMyListsFacade>, .cellWidth = 164, .cellHeight = 144 }
    };
}
