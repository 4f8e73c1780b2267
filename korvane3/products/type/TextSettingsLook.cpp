// How a text gets the shapes of its letters from a font, and their look from a preset.
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/data/queries/VolumesAskedOnce.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/remixer/wizard/ItemPreview.h>
#include <kit/files/FirstLines.h>
#include <mediagate/StillConversion.h>
#include <motionstage/scene/MostLayers.h>
#include <motionstage/text/glyphs/TypeFaceCache.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/VeryFont.h>
#include <platform/media/InTime.h>
#include <triadframe/Messages.h>
#include <widgetry/dialogs/MessageDialog.h>

using desktop::VeryFont;
using juce::File;
using juce::Font;
using juce::String;
using juce::XmlElement;

// loadPreset() says this when the record has no file, and also when it fails without a more exact
// reason.
static constexpr auto previewNotFound = "The preview for the item selected was not found in the path where the previews are installed. "
                                        "Please re-install the previews.";

// The log gets the text from whichever thread calls. The dialog is shown on the message thread
// alone, so loading on another thread goes on without waiting for an answer.
static void tell (const String& text)
{
    juce::Logger::writeToLog (text);

    if (juce::MessageManager::existsAndIsCurrentThread())
        Utilities::showErrorMessageDialog (TzDialogNotification, text);
}

//---- Fonts

static bool isInstalled (const String& typeface)
{
    // A family that is named in another script was once stored with a question mark for each letter. It is found by that, too.
    const auto isFormerName = [&]
    {
        return juce::Typeface::createSystemTypefaceFor (Font (typeface, 1.0f, Font::plain))->getName().isNotEmpty();
    };
    // The default sans serif name is a placeholder that isn't among the installed families, so it
    // is tested on its own. The costlier lookup of a former name is made just for names with a
    // question mark.
    return typeface == Font::getDefaultSansSerifFontName() || Font::findAllTypefaceNames().contains (typeface)
        || (typeface.containsChar ('?') && isFormerName());
}

// Another weight of the same family doesn't serve. Plain ones have many names.
static bool isInstalled (const Font& font)
{
    const auto style = VeryFont::drawnStyleOf (font);
    // The family alone isn't enough. The style has to be the one that the bold and italic flags
    // give, or one that the family lists: "Regular" passes even if the family calls it "Book",
    // while "Condensed" has to be listed.
    return VeryFont::isThere (font)
        || (isInstalled (font.getTypefaceName()) && (style == Font (1.0f, font.getStyleFlags()).getTypefaceStyle()
                                                      || Font::findAllTypefaceStyles (font.getTypefaceName()).contains (style)));
}

// Until the program ends the font can be chosen like those that are installed.
static std::optional<Font> activate (const File& file, bool triesAgain = true)
{
    // The time of the last change is in the key, so a font file that was replaced under the same
    // path is tried anew.
    static std::map<std::pair<String, juce::int64>, std::optional<Font>> known;    // by path and last change: hundreds of texts may have one
    static std::mutex lock;
    const std::pair key (file.getFullPathName(), file.getLastModificationTime().toMilliseconds());

    {
        // The lock isn't held while the file is read, so threads with other fonts don't wait. Two
        // that ask for the same new file may both read it, and the later result is kept.
        const std::scoped_lock locked (lock);

        // A remembered success is returned unless its font has gone missing. A remembered failure
        // is returned when triesAgain is false; with the default the file is read again on each
        // call, as it may have become usable.
        if (const auto found = known.find (key); found != known.end() && (found->second ? ! VeryFont::isMissing (*found->second) : ! triesAgain))
            return found->second;
    }

    juce::MemoryBlock data;
    const bool isRead = file.loadFileAsData (data) && desktop::Fonts::isReadInTime (file, data);
    const auto typeface = isRead ? juce::Typeface::createSystemTypefaceFor (data.getData(), data.getSize()) : nullptr;

    // AddFont() comes last in the condition, so a file that couldn't be read or has no name isn't
    // registered.
    if (typeface == nullptr || typeface->getName().isEmpty() || ! FontHandler::AddFont (file))    // a damaged one has no name
    {
        juce::Logger::writeToLog ("Can't use the font " + file.getFullPathName());
        const std::scoped_lock locked (lock);
        return known[key] = std::nullopt;
    }

    // The contents go along with the name, so that this font can be told from another one of the
    // same family and style.
    const auto font = VeryFont::with ({ typeface->getName(), typeface->getStyle(), LettrifySettings::typefaceHeight },
                                      desktop::Fonts::contentsOfActive (file));

    const std::scoped_lock locked (lock);
    known[key] = VeryFont::isThere (font) ? std::optional (font) : std::nullopt;    // there may have been no room for it
    // The font is returned even if it isn't there after all, while the map notes a failure. That
    // is why findOwn() asks isThere() once more.
    return font;
}

namespace
{
    struct FontOfCatalog
    {
        Font font;
        File file;
    };
}

// A look that was saved with a font of the catalog names it, but doesn't say where it lies. A list may have hundreds of texts in one that
// can't be found, and a stranger's thousands, each in another.
static std::vector<FontOfCatalog> activateFromCatalog (const String& family)
{
    constexpr juce::uint32 pauseMs = 10000;
    constexpr double mostWork = 5;    // seconds for missing ones, until nothing was looked for in that time
    static std::mutex lock;
    static std::map<String, juce::uint32> lastSearch;
    static std::map<String, std::vector<FontOfCatalog>> known;    // as it was found last
    static double work = 0;
    bool isInVain = true;

    {
        const std::scoped_lock locked (lock);
        const auto now = juce::Time::getMillisecondCounter();
        // Searches older than ten seconds are forgotten, so their families may be looked for
        // again. The unsigned difference stays right when the counter wraps: from 4294967291 to 5
        // it is 10.
        std::erase_if (lastSearch, [=] (auto& search) { return now - search.second >= pauseMs; });
        // The sum of work starts again at zero once no search is left from the last ten seconds.
        work = lastSearch.empty() ? 0 : work;

        // A family is noted as searched just when the limit isn't exceeded. Those turned away
        // leave no entry, so they don't put off the moment at which the sum is cleared. They get
        // what was found last, or an empty list.
        if (work > mostWork || ! lastSearch.try_emplace (family, now).second)
            return known[family];

        // The family was just added, so a count above one means that another search began within
        // the last ten seconds. The work of a search that stands alone isn't counted.
        isInVain = lastSearch.size() > 1;    // the first search reads all fonts, which are known then
    }

    const auto start = desktop::secondsOfWork();
    const auto all = VolumesAskedOnce::getTrueTypeFonts();
    std::vector<FontOfCatalog> found;

    for (const auto& [id, fonts] : *all)
        for (const auto& font : fonts)
        {
            LettrifyProductData record;
            record.takeFont (font);

            // The family is checked before the file is activated, so fonts that merely lie in the
            // catalog aren't brought into use.
            if (desktop::Fonts::isOfFamily (record.fontFile, family))
            {
                // A file of the right family ends the search's being in vain even if it can't be
                // activated.
                isInVain = false;

                if (const auto own = activate (record.fontFile))
                    found.push_back ({ *own, record.fontFile });
            }
        }

    const std::scoped_lock locked (lock);
    // With searches of 2 seconds that find nothing, the first is free and the next three bring the
    // sum to 2, 4 and 6. The fifth family is then turned away, as 6 is more than 5.
    work += isInVain ? desktop::secondsOfWork() - start : 0;
    return known[family] = found;
}

// The family has to be the same to the letter, while the case of the style doesn't matter. Two
// plain names match each other, as "Book" and "Regular" do; "Light" and "Regular" don't.
static bool isMeant (const Font& named, const Font& found)
{
    static const juce::StringArray ofPlainOnes { "Regular", "Book", "Normal", "Roman", "Plain", "Standard" };
    const auto style = VeryFont::drawnStyleOf (named), itsStyle = VeryFont::styleOf (found);
    const bool arePlain = ofPlainOnes.contains (style, true) && ofPlainOnes.contains (itsStyle, true);
    return named.getTypefaceName() == found.getTypefaceName() && (arePlain || style.equalsIgnoreCase (itsStyle));
}

// Each installed style is compared by isMeant(), so a "Regular" counts as listed in a family that
// has just "Book".
static bool isListed (const Font& font)
{
    const auto family = font.getTypefaceName();
    const auto styles = Font::findAllTypefaceStyles (family);
    return std::any_of (styles.begin(), styles.end(), [&] (auto& style) { return isMeant (font, { family, style, font.getHeight() }); });
}

// Of the file that the text's record names. In a family without a plain style it is the nearest one, and other styles were once stored so.
static bool mayBeMeant (const Font& named, const Font& found)
{
    // A named "Regular" accepts a "Light" of the same family with the same flags, provided the
    // family lists no plain style. A named "Condensed" isn't what its flags give, so it needs a
    // match by isMeant().
    const bool isUsual = VeryFont::styleOf (named) == Font (1.0f, named.getStyleFlags()).getTypefaceStyle();
    return isMeant (named, found) || (isUsual && named.getTypefaceName() == found.getTypefaceName()
                                       && named.getStyleFlags() == found.getStyleFlags() && ! isListed (named));
}

static bool hasSystemFont (const Font& font)    { return desktop::Fonts::isSystemFamily (font.getTypefaceName()) && isListed (font); }

// Earlier versions stored looks without the contents of their font, but with the name of its file. That may be away, and the text keeps
// what is found here.
static std::optional<Font> chooseAmong (const std::vector<FontOfCatalog>& fonts, const Font& named, const LettrifyProductData* item,
                                        bool isChosenNow)
{
    // The package is opened only when there are fonts to choose from. Without an item or a look
    // the origin stays empty.
    const auto look = item != nullptr && ! fonts.empty() ? item->getPreset() : File();
    const auto origin = look != File() ? TextureImporter (look).getInfo().getStringAttribute (originOfLetters) : String();
    const auto found = std::ranges::find_if (fonts, [&] (auto& one)
    {
        // A font chosen just now may come from any file that fits. For a stored text the file's
        // name has to be the one noted in the look, as another file may have the same family with
        // other letters.
        return isMeant (named, one.font) && (isChosenNow || one.file.getFileName() == origin);
    });
    return found != fonts.end() ? std::optional (found->font) : std::nullopt;
}

// What the toolkit takes for a style that the family lacks. The missing one may come with anybody's font.
static Font withStandIn (const Font& font)
{
    // The font is returned unchanged if its family lists nothing, has the style, or is a system
    // font. Otherwise the style becomes "Regular", or the first listed: a missing "Black" in a
    // family of "Light" and "Bold", in that order, is drawn in "Light".
    const auto styles = Font::findAllTypefaceStyles (font.getTypefaceName());
    return styles.isEmpty() || styles.contains (VeryFont::styleOf (font), true) || hasSystemFont (font)
               ? font : VeryFont::drawnIn (font, styles.contains ("Regular", true) ? String ("Regular") : styles[0]);
}

// In what earlier versions saved the text's record tells fonts of one name apart. A new edition of its volume may have other contents.
Font LettrifySettings::findOwn (const Font& font, const KvProductData& item, bool isChosenNow)
{
    const auto family = font.getTypefaceName();
    const bool isAnyOfItsName = VeryFont::contentsOf (font).isEmpty(), hasStandIn = isInstalled (font);

    // In these cases the font is returned at once, before the record's file or the catalog is
    // touched.
    if (VeryFont::isThere (font) || family.startsWithChar ('<') || (isAnyOfItsName && hasSystemFont (font))    // "<Sans-Serif>"
         || desktop::Fonts::findInstalled (font))
        return font;

    const auto* record = dynamic_cast<const LettrifyProductData*> (&item);
    auto own = record != nullptr && record->fontFile != File() ? activate (record->fontFile, ! hasStandIn) : std::nullopt;

    // The record's file may hold another style, or there may have been no room for it. Neither may
    // take the place of the named font.
    if (own && (! mayBeMeant (font, *own) || ! VeryFont::isThere (*own)))
        own.reset();

    // This is asked a second time because activate() may just have brought the very font that was
    // missing.
    if (VeryFont::isThere (font))
        return font;

    if (! own || ! isAnyOfItsName)
        if (! isAnyOfItsName || ! hasStandIn || ! desktop::Fonts::isInstalledFamily (family))
        {
            const auto fonts = activateFromCatalog (family);

            if (VeryFont::isThere (font))
                return font;

            // What the record's file gave goes before the catalog.
            if (! own)
                own = chooseAmong (fonts, font, record, isChosenNow);
        }

    // activate() makes its fonts in typefaceHeight, so the height of the named one is put back. A
    // stored text for which nothing is found keeps its font's name and can find it later.
    if (own || ! isChosenNow)
        return own ? own->withHeight (font.getHeight()) : font;

    const auto drawn = withStandIn (font);
    const auto style = VeryFont::drawnStyleOf (drawn);
    // For a font chosen now, a missing style is exchanged for the one that is drawn. The inner
    // call looks up that style by its own name, to get the contents that belong to it.
    return style == VeryFont::styleOf (font)
               ? font : VeryFont::with (drawn, VeryFont::contentsOf (findOwn ({ family, style, font.getHeight() }, item, true)));
}

static std::optional<Font> findByFullName (const String& fullName)    // which may end in a style
{
    // Just the last word is tried as a style: "Alpha Sans Bold" gives the family "Alpha Sans" and
    // the style "Bold". If that family doesn't list it, the whole name is tried as a family.
    const auto family = fullName.upToLastOccurrenceOf (" ", false, false), style = fullName.fromLastOccurrenceOf (" ", false, false);

    if (Font::findAllTypefaceStyles (family).contains (style))
        return Font (family, style, LettrifySettings::typefaceHeight);

    if (isInstalled (fullName))    // a stranger's family can have the name of one with its style
        return Font (fullName, LettrifySettings::typefaceHeight, Font::plain);

    return {};
}

// Glyph pictures are set with the widths of a font that has their full name. When none had it, one that is installed later would only move
// the letters.
static Font fontFor (const QFontFace& face, const FontFiles& files, bool ignoresInstalled)
{
    // The order of preference is a brought font of this name, an installed one of this name, a
    // brought one of another name, and last the bare name. With ignoresInstalled the installed
    // ones are left out.
    const auto name = face.getData().fullName;
    std::optional<Font> brought;

    // The first usable file is kept until one with the full name turns up. With files for "Alpha
    // Light" and "Alpha Bold" and the name "Alpha Bold", the second takes the place of the first.
    for (const auto& file : files.outlines)
        if (const auto font = activate (file); font && (! brought || font->getTypefaceName() + " " + VeryFont::styleOf (*font) == name))
            brought = font;

    if (brought && (brought->getTypefaceName() == name || brought->getTypefaceName() + " " + VeryFont::styleOf (*brought) == name))
        return *brought;

    // The default font is the last resort here, not the missing name, because that name would
    // begin to mean something once such a font is installed.
    if (ignoresInstalled)
        return brought.value_or (Font (LettrifySettings::typefaceHeight, Font::plain));

    if (const auto installed = findByFullName (name))
        return *installed;

    return brought.value_or (Font (name, LettrifySettings::typefaceHeight, Font::plain));
}

// This has to run after each change of kind, font, font files or composition. It gets the shared
// face from the cache, makes a copy for this text and hands it to the editor.
void LettrifySettings::loadFace()
{
    // A system font's face is made from the font. Glyph pictures need a face file, a layer preview
    // that exists, and files that weren't replaced; if one of these is lacking there is no face.
    const auto shared = isSystemFont() ? TypeFaceCache::GetFromFont (font.withHeight (typefaceHeight))
                                       : fontFiles.face != File() && fontFiles.layerPreview.existsAsFile() && fontFiles.replaced.isEmpty()
                                           ? TypeFaceCache::GetFromFile (fontFiles.face) : nullptr;
    // It is 1 with a face, 2 if a face file is named but no face was got, and 0 if none is named.
    previewState = shared != nullptr ? 1 : fontFiles.face != File() ? 2 : 0;

    // Without a face the method ends before the editor is touched, so the editor keeps the letters
    // it had.
    if (shared == nullptr)
    {
        face = nullptr;
        return;
    }

    // The cache's face may serve several texts. The preview paths and the composition are set on a
    // copy, so that they don't reach the others.
    face = std::make_shared<QFontFace> (*shared);

    if (! isSystemFont())
    {
        face->SetLayerPreviewPath (fontFiles.layerPreview.getFullPathName());
        face->SetDraftPreviewPath (fontFiles.drafts.getFullPathName());
        // This needs the face, whose full name decides which font gives the widths of the
        // pictures.
        font = fontFor (*face, fontFiles, ignoresInstalled);
    }

    // hasFontArrived() compares this with the present state later, to notice a font that was
    // installed in the meantime.
    isSubstituted = isSystemFont() && (! isInstalled (font) || VeryFont::isMissing (font));
    face->SetComposition (composition->GetAllLayers().isEmpty() ? nullptr : composition.get());
    // Glyph pictures exist just for certain characters, so typing is limited to those. For a
    // system font the number of letters is the sole limit.
    editor.setInputRestrictions (mostLetters, isSystemFont() ? String() : face->GetAllValidCharacters());
    editor.glyphWishes.skipDraftImages = isSystemFont();

    // This is asked before the next line gives the editor a font with a face, after which it would
    // no longer be true.
    const bool isFirst = editor.GetCgFont().GetFontFace() == nullptr && editor.isEmpty();
    editor.applyFontToAllText (font, CgFont (face), true);

    if (isFirst)
        applyFontSize();

    // This comes last, because it goes by the font height that applyFontSize() may just have
    // changed.
    chooseGlyphPictures();
}

void LettrifySettings::keepLetters (const LettrifyProductData& record, const XmlElement& origin)
{
    if (isSystemFont())
    {
        // Contents, a file in the record, or a noted origin are signs that the look was made with
        // a particular font. Then its name is kept even if it is absent; without such a sign a
        // missing style is exchanged for one that the family has.
        const bool mayBeAway = VeryFont::contentsOf (font).isNotEmpty() || record.fontFile != File()
                            || origin.getStringAttribute (originOfLetters).isNotEmpty();

        if (const auto drawn = mayBeAway ? font : withStandIn (font); drawn != font)
            applyFont (drawn);
    }
    else if (face != nullptr && ! findByFullName (face->getData().fullName))
    {
        // No installed font has the face's name at this moment. Noting that keeps the letters
        // where they are if one is installed later, and loadFace() then chooses the font again
        // under this rule.
        ignoresInstalled = true;
        loadFace();
    }
}

void LettrifySettings::chooseGlyphPictures()
{
    constexpr int largestForSmallPictures = 332;
    // Heights up to and including 332 use the usual pictures, and from 333 on the larger ones. A
    // system font has no such pictures, so it gets no suffix.
    editor.glyphWishes.renderSizeSuffix = ! isSystemFont() && editor.GetMaximumFontHeight() > largestForSmallPictures ? largerPreviews : "";
    editor.glyphWishes.usePreviewToDraw = true;
}

void LettrifySettings::setFont (const Font& chosen)
{
    const auto before = font;
    // Undoing needs a system font with a face to go back to. From glyph pictures, or without a
    // face, the change is reported without steps for undo and redo.
    const bool canReturn = isSystemFont() && face != nullptr;
    applyFont (chosen);
    // Both steps keep copies of the fonts but a pointer to these settings, so they mustn't be run
    // after the settings are gone.
    fontChanged (canReturn ? UndoRedoInfo { [this, before] { applyFont (before); }, [this, chosen] { applyFont (chosen); } }
                           : UndoRedoInfo());
}

// This turns the text into one with a system font, whatever it was. setFont() does the same and
// also reports the change for undo.
void LettrifySettings::applyFont (const Font& chosen)
{
    font = chosen;
    kind = systemFont;

    // The font is kept in sources and layers too. takePreset() takes it from the first source, so
    // a source left with the old font would bring that back at the next load.
    for (auto* source : sources)
        source->font = font;

    for (auto* layer : composition->GetAllLayers())
        layer->glyphProperties._fFont = font;

    loadFace();
    letterShapesChanged();
}

// True means that the font was replaced and the user told. Just the family is looked at: a missing
// style of an installed family is left as it is, and findStandIn() reports it.
bool LettrifySettings::replaceMissingFont()
{
    const auto missing = font.getTypefaceName();

    if (! isSystemFont() || VeryFont::isThere (font) || isInstalled (missing))
        return false;

    // The default family takes over with the same bold and italic flags. The missing name was
    // copied before, as setFont() overwrites the font.
    setFont (Font (typefaceHeight, font.getStyleFlags()));
    tell ("This document has the following system fonts missing. It has been replaced with " + font.getTypefaceName() + ".\n" + missing);
    return true;
}

// With a volume, the face's file name is followed by those of the outlines: a face "f" with
// outlines "a" and "b" gives "f/a/b". Without one it is the name of the layer preview.
String LettrifySettings::getOriginOfLetters() const
{
    if (fontFiles.volume.isEmpty())
        return fontFiles.layerPreview.getFileName();

    auto files = fontFiles.face.getFileName();

    for (const auto& outline : fontFiles.outlines)
        files << "/" << outline.getFileName();

    return files;
}

// True from the moment a substituted font has become available until loadFace() runs again.
bool LettrifySettings::hasFontArrived() const    { return isSubstituted && isInstalled (font) && ! VeryFont::isMissing (font); }

void LettrifySettings::setPreviewPath (const KvProductData& data)
{
    const auto* record = dynamic_cast<const LettrifyProductData*> (&data);

    if (record == nullptr)
        return;

    // An installed font may have come since, or be one that is only in use until the program ends.
    if (isSystemFont())
        if (const auto own = findOwn (font, *record, false); own != font)
            applyFont (own);

    // Both are worked out before the files and the face change, since loadFace() sets
    // isSubstituted anew and the layer preview may then be another one.
    const bool isBack = hasFontArrived(), hasGone = ! isSystemFont() && ! fontFiles.layerPreview.existsAsFile();

    // The face is loaded again if the files differ, if there is none yet, if the font has arrived,
    // or if the layer preview has vanished. Otherwise the call leaves the face alone, so it can be
    // made often.
    if (auto files = record->getFontFiles(); files != fontFiles || face == nullptr || isBack || hasGone)
    {
        fontFiles = std::move (files);
        loadFace();
        letterShapesChanged();    // the layers' thumbnails may date from when there was no face

        if (isBack)
            refreshLetters();
    }

    // Blends have settings and records of their own, so each is brought up to date by the same
    // method.
    for (auto* blend : sourceInfo.getItems())
        blend->itemSettings->setPreviewPath (*blend->productData);

    const auto effects = getAllEffects();
    // The result is stored before the next condition, so that both kinds of pictures are linked
    // again. Joined in one "or", the second would be skipped whenever the first had moved
    // something.
    const bool hasMoved = PicturesOfDocument::relink (effects);

    if (LibraryFills::relink (Fill::allOf (effects)) || hasMoved)
        refreshLetters();
}

//---- Looks

void LettrifySettings::deleteSources()
{
    discardModel();

    // The list is emptied before the sources are deleted, so it holds no pointers to deleted ones
    // in the meantime.
    for (auto* source : std::exchange (sources, {}))
        Project::GetInstance().DeleteSource (source);
}

// The parts point into these settings. Whoever loads or trims through them changes this text
// directly, and they mustn't be kept longer than it.
PresetParts LettrifySettings::getParts()
{
    return { composition.get(), &sources, &alternateSets, nullptr, &patternGroup, &textureGroup, &sourceInfo };
}

// Effects of hidden layers and disabled ones are left out, so findProblemOfFont() doesn't complain
// about a picture that isn't drawn.
std::vector<Effect*> LettrifySettings::getDrawnEffects() const
{
    std::vector<Effect*> drawn;

    for (const auto* layer : composition->GetAllLayers())
        if (layer->visible)
            drawn.insert (drawn.end(), layer->GetAllEffects().begin(), layer->GetAllEffects().end());

    for (int i = 0; i < editor.GetNoOfEffects(); ++i)
        drawn.push_back (editor.GetEffectAt (i));

    std::erase_if (drawn, [] (auto* effect) { return ! effect->enabled; });
    return drawn;
}

std::unique_ptr<XmlElement> LettrifySettings::getPreset() const
{
    auto parts = const_cast<LettrifySettings*> (this)->getParts();    // without trimming they are only read

    for (int i = 0; i < editor.GetNoOfEffects(); ++i)
        parts.onText.push_back (editor.GetEffectAt (i));

    // The preset is written from a copy of presetData, which leaves the member of this const
    // method as it was.
    return LYPresetData (presetData).GetPresetXml (parts);
}

void LettrifySettings::trim (bool hiddenLayers, bool disabledEffects)
{
    discardModel();
    LYPresetData::TrimComposition (getParts(), hiddenLayers, disabledEffects);

    // The loop runs backwards because deleting shifts the later effects down: of three it visits
    // 2, 1 and 0 and skips none. Without disabledEffects it doesn't run at all.
    for (int i = editor.GetNoOfEffects(); disabledEffects && --i >= 0;)
        if (! editor.GetEffectAt (i)->enabled)
            editor.DeleteEffect (i);

    refreshLetters();
}

// All parts of the former look are removed before the new one is read, so nothing of the two is
// mixed. The kind has to be set beforehand, and loadFace() has to follow, as the face still has
// the old composition.
void LettrifySettings::takePreset (const XmlElement& preset)
{
    const CountedParts withItsBlends (! LookOfOthers::isRead());    // which are loaded once more
    deleteSources();
    presetData = {};
    alternateSets = {};
    patternGroup = textureGroup = {};
    editor.ClearEffects();

    std::vector<std::unique_ptr<Effect>> effects;
    auto parts = getParts();
    parts.effects = &effects;
    presetData.LoadPresetXml (&preset, parts);

    // The paths are set through plain pointers while the local list still owns the effects. Moving
    // them into the editor afterwards doesn't change their addresses.
    for (const auto& effect : effects)
        parts.onText.push_back (effect.get());

    presetData.SetTzXPathForEffects (parts);
    // A preset without a composition gets an empty one from the project, so later code needn't
    // test for null.
    composition.reset (parts.composition != nullptr ? parts.composition : Project::GetInstance().AddComposition());

    for (auto& effect : effects)
        editor.AddEffect (std::move (effect), editor.GetNoOfEffects());

    if (isSystemFont() && ! sources.empty())
        font = sources.front()->font;
}

void LettrifySettings::CopyCompositionSettings (const LettrifySettings& other)
{
    kind = other.kind;
    fontFiles = other.fontFiles;
    ignoresInstalled = other.ignoresInstalled;
    // The look is copied by way of its stored form, so this text gets layers, sources and effects
    // of its own and shares none with the other.
    takePreset (*other.getPreset());
    // Font and parents are set after takePreset(), which resets the parents and may take the font
    // from a source.
    font = other.font;
    presetData.parents = other.presetData.parents;
    isLookLost = other.isLookLost;

    // The stored form rounds numbers, and doesn't bring the groups of alternates back.
    for (int i = 0; i < std::min (composition->GetAllLayers().size(), other.composition->GetAllLayers().size()); ++i)
        for (int k = 0; auto* effect : composition->GetLayerAt (i)->GetAllEffects())
            if (const auto* original = other.composition->GetLayerAt (i)->GetEffectAt (k++))
                effect->UpdateEffectAttributes (*original);

    // takePreset() has emptied these, so they can be copied only now.
    alternateSets.alternateGroups = other.alternateSets.alternateGroups;
    loadFace();
}

// White letters, to which the user adds effects.
void LettrifySettings::makePlainLook()
{
    auto* source = sources.emplace_back (Project::GetInstance().AddSource (SOURCE_TYPE::glyphText));
    auto& layer = *composition->AddLayer (source->id, Layer::plainLayer);
    layer.name = "Letters";
    layer.glyphProperties._FillStyle._cColour = juce::Colours::white;
    layer.glyphProperties._sStrokeStyle._bIsEnabled = false;
    // Besides passing the font to the new source and layer, this makes the text one with a system
    // font and loads its face.
    setFont (font);
}

void LettrifySettings::refreshLetters()
{
    // The layers may have changed since loadFace(), as after trim(), so the face is given the
    // composition again, or null if no layer is left.
    if (face != nullptr)
        face->SetComposition (composition->GetAllLayers().isEmpty() ? nullptr : composition.get());

    editor.EffectValueChanged();
}

//---- Presets

static bool hasLayers (const XmlElement* preset)
{
    // Null and elements of another name count as having no layers, so callers can pass on a
    // document that couldn't be read.
    const auto* project = preset != nullptr && preset->hasTagName ("PRESET") ? preset->getChildByName ("REMIX_PROJ") : nullptr;
    return project != nullptr && project->getChildByName ("COMPOSITION") != nullptr;
}

// What was shared has the same extension for both.
static bool isForInstalledFonts (const File& package, const XmlElement* preset)
{
    const auto* sources = hasLayers (preset) ? preset->getChildByName ("REMIX_PROJ")->getChildByName ("SOURCES") : nullptr;
    return package.hasFileExtension (gMyFontFileExtn) || (sources != nullptr && sources->getChildByName ("TEXT") != nullptr);
}

// Unlike loadPreset() this works on the settings themselves. If it fails after the preset was
// taken, the former look is already gone, so it is for settings that can be thrown away.
bool LettrifySettings::loadPackage (const File& file, const FontFiles& files)
{
    const LookOfOthers reading (file);
    const TextureImporter package (file);
    const auto preset = package.findFault().isEmpty() ? package.getDocument (gPresetXmlName) : nullptr;

    if (! hasLayers (preset.get()))
        return false;

    kind = typeface;
    fontFiles = files;
    takePreset (*preset);

    if (! LYPresetData::canBeKept (*getPreset()))
        return false;

    LibraryFills::keepToLibrary (getAllEffects());
    presetData.parents.LoadFromXml (package.getInfo().getChildByName ("PARENTINFO"));
    loadFace();
    return face != nullptr;
}

bool LettrifySettings::loadPreset (const LettrifyProductData& record, NewCollectionApplyType what)
{
    const auto file = record.getPreset();
    const TextureImporter package (file);
    const auto fault = file != File() ? package.findFault() : String (previewNotFound);
    const auto preset = fault.isEmpty() ? package.getDocument (gPresetXmlName) : nullptr;

    // It is tried on other settings first, so that these stay as they are when it fails.
    LettrifySettings chosen;
    // The kind is set first because takePreset() and setPreviewPath() both go by it.
    chosen.kind = isForInstalledFonts (file, preset.get()) ? systemFont : typeface;

    if (hasLayers (preset.get()))
    {
        const auto isIn = [&] (const char* kind) { return file.isAChildOf (PresetUtilities::GetFolderOfLooks (record.volumeName, kind)); };
        const bool isDraft = isIn ("Draft");

        {
            // A look counts as somebody else's unless it is a draft, or lies under "My" without
            // the mark of having been copied. The block ends this state before the pictures and
            // the font are looked up.
            const LookOfOthers reading (file, ! isDraft && (! isIn ("My") || package.getInfo().getBoolAttribute (copiedFromOthers)));
            chosen.takePreset (*preset);

            if (LookOfOthers::isRead() && ! LYPresetData::canBeKept (*chosen.getPreset()))
            {
                tell ("'" + file.getFileName() + "' has so many effects that texts with it could not be opened again. It is not used.");
                return false;
            }
        }

        if (! isDraft)    // which has the pictures with which the user was working
            LibraryFills::keepToLibrary (chosen.getAllEffects());

        chosen.presetData.parents.LoadFromXml (package.getInfo().getChildByName ("PARENTINFO"));
        // This gets the font files and loads the face, which keepLetters() and the test below
        // depend on.
        chosen.setPreviewPath (record);
        chosen.keepLetters (record, package.getInfo());
    }

    // The layers of a look are made for glyph pictures, or for outlines.
    const bool needsFont = what != applyLookOnly;

    // A font or a look can be taken alone just between texts of the same kind. If the font is
    // wanted, there has to be a face as well.
    if (! hasLayers (preset.get()) || (needsFont && chosen.face == nullptr) || what < applyLookOnly || what > applyBoth
         || (what != applyBoth && chosen.kind != kind))
    {
        const auto& replaced = chosen.fontFiles.replaced;
        tell (fault.isNotEmpty() ? fault : needsFont && replaced.isNotEmpty() ? replaced : String (previewNotFound));
        return false;
    }

    // The missing font is replaced in the trial settings, before it is copied from them.
    if (needsFont)
        chosen.replaceMissingFont();

    // These are saved first because CopyCompositionSettings() overwrites all three. With
    // applyLookOnly they are this text's own and are put back below.
    const auto newFont = needsFont ? chosen.font : font;
    const auto newFiles = needsFont ? chosen.fontFiles : fontFiles;
    const auto ignoresNewOnes = needsFont ? chosen.ignoresInstalled : ignoresInstalled;

    if (what != applyFontOnly)
        CopyCompositionSettings (chosen);

    // CopyCompositionSettings() has already taken font and files along and loaded the face, so
    // nothing is left to do.
    if (what == applyBoth)
        return true;

    fontFiles = newFiles;
    ignoresInstalled = ignoresNewOnes;
    // A system font goes through setFont(), so that the sources and layers just copied get it too.
    isSystemFont() ? setFont (newFont) : loadFace();
    return true;
}

void LettrifySettings::applySettingsFromProductData (const KvProductData& data)
{
    const auto* record = dynamic_cast<const LettrifyProductData*> (&data);

    if (record == nullptr)
        return;

    // isLookLost notes that a layout or preset couldn't be loaded, and findProblemOfFont() reports
    // it. A font that can't be used doesn't set it: the text keeps the font it has, and the user
    // is told.
    if (record->isLayout())
        isLookLost = ! loadLayout (*record);
    else if (! record->isTrueTypeFont())
        isLookLost = ! loadPreset (*record, applyBoth);
    else if (const auto own = activate (record->fontFile))
        font = *own;
    else
        tell ("The font " + (record->fontFile != File() ? record->fontFile.getFileName() : record->itemName) + " is missing or damaged. "
              "It has been replaced with " + font.getTypefaceName() + ".");

    // The words can be typed all the same, and get their look from another preset.
    if (sources.empty())
        makePlainLook();

    // Words that are already there are kept. An empty text gets the volume's name as a sample.
    if (editor.getText().trim().isEmpty())
    {
        const auto name = record->volumeDisplayName.isNotEmpty() ? record->volumeDisplayName : record->volumeName;
        // Just what follows the first colon is used: "Set 4: Autumn" gives "Autumn". A name
        // without a colon gives nothing here, so the whole name is taken.
        const auto ownName = name.fromFirstOccurrenceOf (":", false, false).trim();
        const auto words = ownName.isNotEmpty() ? ownName : name;
        // Characters that the face doesn't have are taken out, so the sample doesn't cause a
        // complaint by sayLacking().
        editor.setText (face != nullptr ? words.removeCharacters (face->findLacking (words)) : words);
    }
}

//---- What is wrong

String LettrifySettings::sayLacking (const String& letters, const String& lacks)
{
    juce::StringArray each;

    // Each character is named once and blanks are left out: "a b a" gives "the characters a b". At
    // most twelve are listed, and the result is empty if none is left.
    for (const auto letter : letters)
        if (! juce::CharacterFunctions::isWhitespace (letter))
            each.add (String::charToString (letter));

    each.removeDuplicates (false);
    return each.isEmpty() ? String() : lacks + " the " + String (each.size() == 1 ? "character " : "characters ")
         + each.joinIntoString (" ", 0, 12);
}

bool LettrifySettings::lacksBackground()
{
    const auto& background = editor.getBackground();
    // This is a function because it is asked twice, before the picture is read and after it was
    // set.
    const auto isMissing = [&] { return background.status == imageBackground && background.imagePath.isNotEmpty()
                                  && ! background.image.isValid(); };

    if (! isMissing())
        return false;

    constexpr int longestMs = 3000;
    const media::Patience patience (media::Patience::ofWindow (longestMs));
    // The counter is compared after reading. If it has risen, something was too slow, and the
    // picture isn't reported as lacking.
    const auto timesLate = media::timesLate.load();
    const auto picture = juce::File::isAbsolutePath (background.imagePath)
                           ? Utility::GetImageUsingQT (juce::File (background.imagePath)) : juce::Image();

    // The editor is changed under the message lock, as this may run on another thread. If the lock
    // isn't gained, the picture isn't set.
    if (const juce::MessageManagerLock lock (juce::Thread::getCurrentThread()); lock.lockWasGained())
        editor.SetBGImage (picture, background.placement, background.isTiled);

    return isMissing() && timesLate == media::timesLate;    // a render waits for one that takes long
}

// The library has moved; output finds it there.
static bool isElsewhere (const Fill& fill)
{
    const auto package = LibraryFills::findMissing (fill);
    return package != juce::File() && desktop::isFile (package);
}

static String tellMissing (const std::vector<Fill>& fills)
{
    juce::StringArray names;

    // A place that ends in "/Gold.ext" gives the name "Gold". What isn't a package is left out, so
    // there may be no names, and then the sentence stands without brackets.
    for (const auto& fill : fills)
        if (const auto package = fill.isFromPackage() ? fill.getPlace() : "/" + fill.getName(); Fill::isPackage (package))
            names.addIfNotAlreadyThere (package.fromLastOccurrenceOf ("/", false, false).upToLastOccurrenceOf (".", false, false));

    constexpr int mostShown = 5;
    return "Some textures/patterns are either missing or being downloaded."
         + (names.isEmpty() ? String() : " (" + firstLines (names, mostShown).replace ("\n", ", ") + ")");
}

String LettrifySettings::findProblemOfFont() const
{
    if (isLookLost)
        return "The preset of this text is missing or damaged.";

    if (face == nullptr && ! isSystemFont() && fontFiles.face == File() && fontFiles.volume.isNotEmpty())
        return "Its font is missing. Please install " + fontFiles.volume + ".";

    // findProblem() takes an empty answer to mean that there is a face, so a text without one must
    // be answered here.
    if (face == nullptr)
        return fontFiles.replaced.isNotEmpty() ? fontFiles.replaced : getPreviewNotice (*this);

    if (isSystemFont() && ! VeryFont::isThere (font) && ! isInstalled (font.getTypefaceName()))
        return "The system font " + font.getTypefaceName() + " is missing.";

    std::vector<Fill> missing;

    for (const auto& fill : Fill::allOf (getDrawnEffects()))
        if (LibraryFills::isMissing (fill) && ! isElsewhere (fill))
        {
            // A picture of the user's own is named at once with its path, since the user can put
            // it back. Missing packages are gathered and told together.
            if (! fill.isFromPackage() && fill.getFile() != File())
                return "The picture " + fill.getFile().getFullPathName() + " is missing. Please put it back, or choose another one.";

            missing.push_back (fill);
        }

    return missing.empty() ? String() : tellMissing (missing);
}

String LettrifySettings::sayMissingStyle (const String& family, const String& style)
{
    return family + " has no " + style.quoted() + " on this machine.";
}

String LettrifySettings::findStandIn() const
{
    const auto name = font.getTypefaceName();

    if (! isSystemFont() || VeryFont::isThere (font))
        return {};

    // The family is installed, or findProblemOfFont() would have complained, but it isn't the font
    // with the stored contents.
    if (VeryFont::isMissing (font) && ! desktop::Fonts::isSystemFamily (name))
        return "The font " + name + " of this text isn't there. Another one of that name stands in.";

    const auto style = VeryFont::drawnStyleOf (font);
    const bool isPlain = style == Font (1.0f, Font::plain).getTypefaceStyle();    // which has many names
    const Font oblique (name, style.replace ("Italic", "Oblique"), font.getHeight());    // earlier versions called both italic
    // Nothing is said for a plain style, for a listed one, for one listed as oblique, or for a
    // family that lists no styles. A "Bold Italic" is thus also looked for as "Bold Oblique".
    return isPlain || isListed (oblique) || isListed (font) || Font::findAllTypefaceStyles (name).isEmpty()
             ? String() : sayMissingStyle (name, style);
}

String LettrifySettings::findProblem() const
{
    const auto ofFont = findProblemOfFont();
    // The characters are checked only when the font has no problem, because this needs the face.
    return ofFont.isNotEmpty() ? ofFont : sayLacking (face->findLacking (editor.getText()));
}
