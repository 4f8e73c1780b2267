// The stored forms of a text's settings.
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/RecordStream.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/products/type/TextSettings.h>
#include <kit/ProductNumbers.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/effects/UnknownEffect.h>
#include <motionstage/maths/NumberText.h>

using juce::String;
using juce::XmlElement;

//---- The element "LettrifySettings"

static void setNumber (XmlElement& element, const char* name, double value)
{
    // The value is narrowed to float before it becomes text, so a double with more digits than a
    // float holds comes back slightly changed.
    element.setAttribute (name, NumberText::of ((float) value));
}

static double getNumber (const XmlElement& element, const char* name)             { return NumberText::attribute (element, name); }

// The full form holds the preset, the batch list, the parents and the background. The short form
// holds tracking, leading and scale in "Font" instead. Canvas and words are in both. LoadFromXml()
// has to be given the same flag, as each of its branches reads just the parts of its own form.
std::unique_ptr<XmlElement> LettrifySettings::GetXml (bool full) const
{
    auto root = std::make_unique<XmlElement> ("LettrifySettings");
    root->setAttribute ("SubProductType", kind);

    auto& canvas = *root->createNewChildElement ("Canvas");
    canvas.setAttribute ("Width", editor.getCanvasWidth());
    canvas.setAttribute ("Height", editor.getCanvasHeight());
    canvas.setAttribute ("Resolution", resolution);
    canvas.setAttribute ("RUnit", resolutionUnit);
    canvas.setAttribute ("CUnit", sizeUnit);
    canvas.setAttribute ("PresetName", canvasPreset);

    float left, right, top;
    editor.GetIndents (left, right, top);
    setNumber (canvas, "LIndent", left);
    setNumber (canvas, "RIndent", right);
    setNumber (canvas, "TIndent", top);

    auto& format = *root->createNewChildElement ("Font");
    const auto current = editor.GetCgFont();

    if (full)
    {
        format.setAttribute ("PositionX", (int) editor.GetBoundingBoxX());
        format.setAttribute ("PositionY", (int) editor.GetBoundingBoxY());
        format.setAttribute ("SelectedFont", font.getTypefaceName());

        if (ignoresInstalled)
            format.setAttribute ("IgnoresInstalled", 1);

        // The root takes ownership of each child it is given, hence the release().
        root->addChildElement (getPreset().release());
        root->addChildElement (editor.SaveBatchList().release());
    }
    else
    {
        setNumber (format, "Tracking", current.getTrackingFactor());
        setNumber (format, "Leading", current.getLeadingFactor());
        setNumber (format, "ScaleX", getScale().x);
        setNumber (format, "ScaleY", getScale().y);
    }

    root->addChildElement (editor.GetTextElement().release());

    if (full)
        root->addChildElement (presetData.parents.GetXml().release());

    // The element is made in the short form too, where it stays empty.
    auto& background = *root->createNewChildElement ("EditorBackgroundInfo");

    if (full)
    {
        background.setAttribute ("ScalingOption", backgroundScaling);
        background.setAttribute ("TileBackgroundImage", editor.getBackground().isTiled ? 1 : 0);
        background.setAttribute ("BackgroundImageFilePath", getPictureBehind());
        root->setAttribute ("CustomBGColour", CustomBGColour.toString());

        if (isLookLost)
            root->setAttribute ("LookLost", 1);
    }

    return root;
}

void LettrifySettings::readFormat (const XmlElement& format)
{
    const auto scaleX = getNumber (format, "ScaleX"), scaleY = getNumber (format, "ScaleY");
    editor.SetTracking ((float) getNumber (format, "Tracking"), false, false);
    editor.SetLeading ((float) getNumber (format, "Leading"), false, false);

    // Both factors have to be positive. With ScaleX 1.5 and ScaleY 0 the former scale and font
    // size stay as they are, while tracking and leading have been set all the same.
    if (scaleX > 0 && scaleY > 0)
    {
        scale = { (float) scaleX, (float) scaleY };
        applyFontSize();
    }
}

// Null or an element of another name gives false before anything is changed. A missing child isn't
// a failure: its part is passed over, or takes the defaults below.
bool LettrifySettings::LoadFromXml (const XmlElement* root, bool full)
{
    if (root == nullptr || ! root->hasTagName ("LettrifySettings"))
        return false;

    if (const auto* canvas = root->getChildByName ("Canvas"))
    {
        constexpr int largest = 6000;    // as on the settings card
        // A side is kept between 1 and 6000: a stored 9000 becomes 6000, and a missing or negative
        // one becomes 1, so that the canvas isn't empty.
        const auto side = [&] (const char* name) { return juce::jlimit (1, largest, canvas->getIntAttribute (name, 1)); };
        resolution = juce::jlimit (1, 2400, canvas->getIntAttribute ("Resolution", 72));
        canvasPreset = canvas->getStringAttribute ("PresetName");
        sizeUnit = canvas->getIntAttribute ("CUnit", 1);
        resolutionUnit = canvas->getIntAttribute ("RUnit", 10);
        editor.setIndents ((float) getNumber (*canvas, "LIndent"), (float) getNumber (*canvas, "RIndent"),
                           (float) getNumber (*canvas, "TIndent"), false);

        // This is asked before the canvas changes. Afterwards the old box would be compared with
        // the new canvas, and one that filled it would no longer be recognised.
        const bool boxFillsCanvas = editor.getBox() == editor.getWholeCanvas();
        editor.SetCanvasSize (side ("Width"), side ("Height"), false);

        // A box that filled the canvas fills the new one. Any other is moved inside, and shrunk if
        // it is too large: when the canvas goes from 1280 to 720 wide, a box 400 wide at x 500
        // moves to x 320.
        if (! full)    // this form has no box of its own
            editor.placeBox (boxFillsCanvas ? editor.getWholeCanvas() : editor.getBox().constrainedWithin (editor.getWholeCanvas()));
    }

    const auto* text = root->getChildByName ("Sections");

    if (! full)
    {
        if (const auto* format = root->getChildByName ("Font"))
            readFormat (*format);

        if (text != nullptr && text->getNumChildElements() > 0)    // defaults without words leave those of the item
            editor.SetTextFromTextElement (text);

        return true;
    }

    // Any number other than that of systemFont counts as typeface. The kind has to be known before
    // takePreset(), which takes the font from the first source if it is a system font.
    kind = root->getIntAttribute ("SubProductType") == systemFont ? systemFont : typeface;

    if (const auto* preset = root->getChildByName (presetTag))
        takePreset (*preset);

    const auto* format = root->getChildByName ("Font");
    ignoresInstalled = format != nullptr && format->getBoolAttribute ("IgnoresInstalled");

    // The name stored here serves when the preset brought no sources. Otherwise takePreset() has
    // already taken the font from the first of them.
    if (format != nullptr && kind == systemFont && sources.empty())
        font = juce::Font (format->getStringAttribute ("SelectedFont"), typefaceHeight, juce::Font::plain);

    const bool hasCanvas = editor.LoadBatchList (root->getChildByName ("EditorSettings"));
    editor.SetTextFromTextElement (text);

    if (const auto* background = root->getChildByName ("EditorBackgroundInfo"))
    {
        backgroundScaling = background->getIntAttribute ("ScalingOption", stretchPicture);
        auto behind = editor.getBackground();
        // The status is that of the editor after LoadBatchList(), so the path is taken for a
        // picture background and emptied for the other kinds.
        behind.imagePath = behind.status == imageBackground    // earlier versions name one that isn't drawn any more
                             ? PicturesOfDocument::find (background->getStringAttribute ("BackgroundImageFilePath")) : String();
        behind.image = {};    // read once it is shown or rendered: a list may have hundreds
        behind.placement = placementOf (backgroundScaling);
        behind.isTiled = background->getBoolAttribute ("TileBackgroundImage");
        editor.setBackground (behind);
    }

    CustomBGColour = juce::Colour::fromString (root->getStringAttribute ("CustomBGColour"));
    isLookLost = root->getBoolAttribute ("LookLost");
    // Emptied first, so that no parents of an earlier load are mixed with those read now.
    presetData.parents = {};
    presetData.parents.LoadFromXml (root->getChildByName ("PARENTINFO"));
    // This comes after the preset, the font and ignoresInstalled, because loadFace() reads all
    // three.
    loadFace();

    // Missing canvas settings are just logged. The rest of the text has been loaded by now, and
    // the result is still true.
    if (! hasCanvas)
        juce::Logger::writeToLog ("A text's canvas settings are missing");

    return true;
}

bool LettrifySettings::writePrefernceXml (XmlElement& parent) const
{
    parent.addChildElement (GetXml (false).release());
    return true;
}

// A parent without the element counts as success and leaves the current settings alone. False
// comes from LoadFromXml() alone.
bool LettrifySettings::readPrefernceXml (const XmlElement& parent, bool)
{
    const auto* stored = parent.getChildByName ("LettrifySettings");
    return stored == nullptr || LoadFromXml (stored, false);
}

//---- Blocks of batch lists and settings files

bool LettrifySettings::writeSettingsToFile (juce::OutputStream& out, bool full, const KvProductData* item) const
{
    RecordWriter write (out);

    // The tag tells the two forms apart when they are read. The short one also names the item it
    // belongs to, so without an item false is returned before any record is written.
    if (full)
        write (String ("SETT"), (int) kTzFonts);
    else if (item != nullptr)
        write (String ("NSET"), KvDataModel::GetCurrentVideoSettingsFileVersion(), (int) item->itemProductType, (int) kTzFonts,
               item->volumeName, item->getCategoryID());
    else
        return false;

    write (String ("MISC"));
    // What readSettingsFromFile() couldn't parse is written back as it was, so that saving a text
    // that failed to load doesn't replace its stored form by an empty one.
    refused.isNotEmpty() ? write (refused) : write.document (textToReadAgain (std::move (*GetXml (full))));
    return true;
}

// The zoom, the mode in which the canvas takes clicks, and the window's colour around it.
void LettrifySettings::writeWithoutView (juce::OutputStream& out) const
{
    // The element is made anew for this call, so taking attributes out of it doesn't touch the
    // settings themselves.
    const auto root = GetXml (true);

    if (auto* canvas = root->getChildByName ("EditorSettings"))
    {
        for (const auto* name : { "EditorBools", "EditorMode", "ZoomRatio" })
            canvas->removeAttribute (name);

        canvas->getChildByName ("EditorColours")->removeAttribute ("OnScreenClearColour");
    }

    root->writeTo (out);
}

// Values are read in the order in which writeSettingsToFile() writes them. A change to one of the
// two needs the same change in the other.
bool LettrifySettings::readSettingsFromFile (juce::InputStream& in, String&, bool full, ProductTypes)
{
    RecordReader read (in, KvBatchItemDS::GetBatchListVersion());
    const auto tag = read.next<String>();

    // "NSET" is accepted when the short form is wanted. "SETT" passes for both, and its font type
    // is read within the condition below, so for another tag nothing more is taken from the
    // stream.
    if (tag == "NSET" && ! full)
    {
        // The version and the product type are passed over to reach the font type, and after it
        // the volume's name and the category.
        read.dropped (0);
        read.dropped (0);

        if (read.next<int>() != kTzFonts)
            return false;

        read.dropped (String());
        read.dropped (String());
    }
    else if (tag != "SETT" || read.next<int>() != kTzFonts)
    {
        return false;
    }

    if (read.next<String>() != "MISC")
        return false;

    const auto text = read.next<String>();
    const auto root = xml::parseOwn (text);
    // A full form that can't be parsed is kept as text for the next save, and a good one clears
    // what was kept before. LoadFromXml() then gets the null and returns false.
    refused = full && root == nullptr ? text : String();
    return LoadFromXml (root.get(), full);
}
