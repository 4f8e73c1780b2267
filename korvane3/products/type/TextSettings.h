// The settings of a text: the editor in which it is typed on its canvas, and how its letters look. That comes with a preset: layers
// with effects, which draw each letter.
#pragma once

#include <korvane3/data/records/DrawnItem.h>
#include <korvane3/data/records/ItemProductSettings.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/records/StoredView.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/products/type/FontRecord.h>
#include <motionstage/text/editor/CgTextEditor.h>

struct CanvasData;

enum NewCollectionApplyType : int { applyLookOnly = 1, applyFontOnly, applyBoth };

class LettrifySettings : public KvVideoItemSettings, public DrawnItem, public PasteRules, public StoredView, public EditedText
{
public:
    LettrifySettings();
    ~LettrifySettings() override;

    static constexpr float typefaceHeight = 2048;    // at which letters are drawn, before they are scaled

    CgTextEditor editor;
    int resolution = 72;                   // pixels per inch
    juce::String canvasPreset = "Default";
    int sizeUnit = 1, resolutionUnit = 10; // in which the user sees them
    juce::Colour CustomBGColour;

    enum BackgroundScaling : int { stretchPicture = 1, fillWithPicture, fitPicture, actualPictureSize };
    int backgroundScaling = fitPicture;    // of a picture behind the text
    static juce::RectanglePlacement placementOf (int backgroundScaling);

    static constexpr int mostLetters = 50000;    // a list with many more couldn't be read back

    int previewMode = 3;                   // of the canvas: by the size of the letters

    //---- The look: the composition's layers, the editor's effects, and these

    std::vector<Source*> sources;          // of the layers
    LYPresetData presetData;
    AlternateSets alternateSets;
    PatternGroup patternGroup, textureGroup;
    SourceInfoGroup sourceInfo;

    struct LayoutPackage                   // that the text came from or was saved as
    {
        juce::File file;
        juce::String uniqueId;             // another layout may have its place by now

        bool isStillThere() const;
    };

    LayoutPackage layout;
    bool bringsItsOwnFormat = false;       // as a layout does: the user's defaults leave it alone
    const std::shared_ptr<juce::File> draftFile = std::make_shared<juce::File>();    // the thread that writes drafts keeps it

    // What the item was before it got another font or layout, and what "Undo" has left. They go along to the settings that it gets next.
    struct OtherLook
    {
        std::unique_ptr<KvBatchItemDS> text;
        bool isLayout;
        std::optional<juce::Time> replacedUnasked;    // by what was only tried, when its page was left
    };

    struct
    {
        std::vector<OtherLook> earlier, undone;
        juce::Time exchanged;    // "Undo" or "Redo" of the last one: what is done after it ends those that were undone
    } otherLooks;

    void keepOtherLook (OtherLook);        // behind all other steps
    void endUndoneLooks();                 // as the user has gone on. Those that he had kept come there, too
    bool comesWithLook = false;            // a font or a layout brought these settings. Steps tell whether the user has worked on them since

    // The step that came of what the user only tried, when he went on elsewhere without an answer.
    std::optional<juce::Time> unaskedStep;

    // Steps that only concern the file, each with the last one before it that doesn't: who names it hasn't gone on with what he tried.
    std::map<juce::Time, juce::Time> stepsOfFile;
    juce::Time getTimeOfLastWords (juce::Time step) const;    // that step's, unless it only concerns the file

    // Takes over the look of a package's letters, its font, or both. False, with nothing changed, when something is missing or
    // damaged; the user is told. Glyph pictures and outlines can't have each other's looks.
    bool loadPreset (const LettrifyProductData&, NewCollectionApplyType);
    // Loads glyph pictures that belong to no volume here. Says nothing when it fails.
    bool loadPackage (const juce::File&, const FontFiles&);
    void CopyCompositionSettings (const LettrifySettings&);    // look and font; the words and their format stay
    enum class Words { ofOthers, ofThisText };
    // Box, margins and background, too. False: they are the same.
    bool takeWordsAndCanvas (const LettrifySettings&, Words = Words::ofOthers);
    // Of a new text as the user sees them now, whatever fonts are installed later. `origin`: what its package says about itself
    void keepLetters (const LettrifyProductData&, const juce::XmlElement& origin);
    std::unique_ptr<juce::XmlElement> getPreset() const;
    void trim (bool hiddenLayers, bool disabledEffects);       // for a copy that is saved
    void refreshLetters();                 // after a change to the layers or their effects

    //---- The font

    bool isSystemFont() const              { return kind == systemFont; }
    int getGlyphSize() const;              // of which font sizes are percentages; 0 without a face
    juce::Font getFont() const             { return font; }
    void setFont (const juce::Font&);      // an installed one. The letters keep their look
    static juce::Font findOwn (const juce::Font&, const KvProductData&, bool isChosenNow);    // another volume can have a font of the name
    bool replaceMissingFont();             // by the default one, and tells the user. False: it is there
    juce::String getOriginOfLetters() const;     // none: those of an installed font
    bool hasFontArrived() const;           // since the letters were last looked up: setPreviewPath takes it

    // The text keeps its place at the anchor, and a box that filled the canvas still does.
    void setCanvas (const CanvasData&);
    CanvasData getCanvas() const;

    // What a canvas has besides its size, and what lies on it behind the text. With the text it has one history.
    using CanvasDetails = std::tuple<int, juce::String, int, int, int, juce::Colour, TextBackground>;
    CanvasDetails getCanvasDetails() const;
    void takeCanvasDetails (const CanvasDetails&);
    void changeUndoably (const std::function<void()>& change);    // as one step: "Undo" leaves what was typed before
    bool keepInHistory (CanvasDetails before, bool isPartOfLastStep = false);    // false: there is no step

    // A font of glyph pictures has two sizes of them for the canvas, of which the larger one does for output up to this height.
    static constexpr auto largerPreviews = "_512";
    bool ShouldUse256Preview() const       { return editor.GetMaximumFontHeight() <= 664; }
    bool ShouldUseLocalDiscForRendering() const    { return isSystemFont() || ShouldUse256Preview(); }
    bool needsSources() const;             // for output
    void chooseGlyphPictures();            // for the canvas, after the text has grown or shrunk

    // Why the text isn't shown as it was meant, for the user; empty when it is. It isn't rendered meanwhile.
    juce::String findProblem() const;
    juce::String findProblemOfFont() const;    // the same for whatever words
    juce::String findStandIn() const;          // the same where another font is drawn in place of its own
    bool lacksBackground();                    // a picture behind it, which may have come back since the text was opened
    static juce::String sayMissingStyle (const juce::String& family, const juce::String& style);
    static juce::String sayLacking (const juce::String& letters, const juce::String& lacks = "This font does not have");

    juce::Image drawThumbnail (int size) const override;
    void forEachOtherPicture (const std::function<void (const juce::File&)>&) const override;
    juce::String getPictureBehind() const;    // as long as it is drawn

    Composition& getLayersOfLetters() override                      { return *composition; }
    CgTextEditor& getTextEditor() override                          { return editor; }
    std::vector<Source*> GetAllSources() const override             { return sources; }
    std::shared_ptr<const QFontFace> getFace() const override       { return face; }
    SourceInfoGroup& getBlends() override                           { return sourceInfo; }
    const PatternGroup& getPatternsOfFont() const override          { return patternGroup; }
    AlternateSets& getAlternates() override                         { return alternateSets; }
    bool isCustomFont() const override                              { return isSystemFont(); }

    std::unique_ptr<KvItemSettings> createCopy() const override;
    std::unique_ptr<KvItemSettings> createItemSettingsObject() const override    { return std::make_unique<LettrifySettings>(); }
    KvItemSettings& operator= (const KvItemSettings&) override;

    void takeFromFile (const KvItemSettings& loaded) override;      // its words, too: "Undo" brings back those that were there

    // The words and the font with its layers stay.
    bool pasteSettings (const KvItemSettings&) override;       // canvas, box, margins, format and background
    bool pasteCanvasSize (const KvItemSettings&) override;
    bool pasteTransformations (const KvItemSettings&) override;    // size and alignment; each layer keeps its opacity
    bool pasteEffects (const KvItemSettings&) override;
    std::function<void()> keepOutput (KvBatchItemDS&) override;
    void keepSteps (KvBatchItemDS&, bool alsoUndone) override;

    void applyDefaultSettings (ProductTypes) override;
    bool applyDefaultSettingsFromPreference (const ItemProductSettings&) override;
    void applySettingsFromProductData (const KvProductData&) override;
    void applySettingsToAll (KvBatchItemDS&, KvBatchItemDS&) override {}         // each text has words of its own
    void setPreviewPath (const KvProductData&) override;

    std::vector<CopyFileInfo> GetCopyInfo (const KvProductData&) override;
    void ClearCopiedFile() override;
    void SetVolumeDependencyDescription (juce::StringArray& volumes) const override;

    bool writeSettingsToFile (juce::OutputStream&, bool full, const KvProductData* item) const override;
    void writeWithoutView (juce::OutputStream&) const override;
    bool readSettingsFromFile (juce::InputStream&, juce::String& message, bool full, ProductTypes) override;
    bool hasPicturesInShortRecord() const override    { return false; }
    bool writePrefernceXml (juce::XmlElement&) const override;
    bool readPrefernceXml (const juce::XmlElement&, bool isItemSettings) override;

    // `full`: all of an item; otherwise only canvas and format, for defaults and settings files.
    std::unique_ptr<juce::XmlElement> GetXml (bool full) const;
    bool LoadFromXml (const juce::XmlElement*, bool full);

private:
    enum Kind : int { typeface = 0, systemFont = 1 };
    static constexpr const char* presetTag = "PRESET";

    juce::Point<float> getScale() const;
    void applyFontSize();
    PresetParts getParts();
    std::vector<Effect*> getDrawnEffects() const;              // of visible layers and of the whole text, those that are on
    bool loadLayout (const LettrifyProductData&);
    void takePreset (const juce::XmlElement&);
    void makePlainLook();
    void deleteSources();
    void loadFace();
    void applyFont (const juce::Font&);
    void readFormat (const juce::XmlElement&);
    void takeCanvas (const LettrifySettings&);
    void formatAllWords (const std::function<void()>& change);
    void takeFormat (const LettrifySettings&);                 // for the selection, or what is typed next
    void keepWordsWhole();

    Kind kind = systemFont;
    juce::Font font;
    FontFiles fontFiles;
    std::shared_ptr<QFontFace> face;                     // this item's own: others have another look
    juce::Point<float> scale { 12.5f, 12.5f };           // of new text in percent, while there is no face
    bool isSubstituted = false;                          // the installed font that it names is missing
    bool ignoresInstalled = false;                       // none had the name of its glyph pictures when they were chosen: see fontFor()
    bool isLookLost = false;                             // plain letters stand in for a preset that couldn't be read
};
