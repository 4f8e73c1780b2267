#include <makemedia/Letters.h>
#include <makemedia/Library.h>
#include <motionstage/text/CgTextEditor.h>
#include <motionstage/text/glyphs/TypeFaceCache.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFFileWriter.h>

using juce::File;
using juce::XmlElement;

static constexpr float typefaceHeight = 2048;               // at which letters are drawn, before they are scaled

[[noreturn]] static void fail (const juce::String& what)    { throw std::runtime_error (what.toStdString()); }

Letters::Letters (const XmlElement& letters) : font (letters.getStringAttribute ("font"), typefaceHeight, juce::Font::bold), sample (letters.getStringAttribute ("sample", "Aa"))
{
    composition = project.AddComposition();

    for (const auto* layer : letters.getChildWithTagNameIterator ("layer"))
        addLayer (*layer);
}

void Letters::addLayer (const XmlElement& description)
{
    auto* source = project.AddSource (SOURCE_TYPE::glyphText);
    source->font = font;
    auto& layer = *composition->AddLayer (source->id, Layer::plainLayer);
    layer.name = description.getStringAttribute ("name", "Letters");
    layer.glyphProperties._fFont = font;
    layer.glyphProperties._FillStyle._cColour = juce::Colour::fromString (description.getStringAttribute ("fill", "ffffffff"));
    layer.glyphProperties._sStrokeStyle._bIsEnabled = false;

    for (const auto* element : description.getChildWithTagNameIterator ("effect"))
        layer.AddEffect (Library::makeEffect (*element));
}

juce::Image Letters::draw (int width, int height) const
{
    const auto face = std::make_shared<QFontFace> (*TypeFaceCache::GetFromFont (font));
    face->SetComposition (composition);
    face->SetImageTypeToBeRendered (QFontFace::sourceImages);

    CgTextEditor editor;
    CgFont cgFont (face);
    cgFont.setHeight ((float) height / 2);
    editor.setMultiLine (true, true);
    editor.SetCanvasSize (width, height, false);
    editor.ResetBoundingBoxToFitCanvas (false);
    editor.SetBackgroundStatus (colourBackground);
    editor.SetBackGroundColour (juce::Colour (0xff2a2e33));
    editor.setFont (font.withHeight (cgFont.getHeight()), cgFont);
    editor.setText (sample);
    editor.AutoFitText (juce::Justification::centred);

    std::atomic<double> progress { 0 };
    const auto picture = editor.GetRenderedImage (progress, false, true);

    if (! picture.isValid())
        fail ("the letters can't be drawn");

    return picture;
}

void Letters::writePreset (const File& package) const
{
    XmlElement preset ("PRESET");
    preset.addChildElement (project.GetXmlElement().release());
    juce::MemoryOutputStream text;
    preset.writeTo (text);

    QFFFileWriter writer;
    bool isWritten = package.getParentDirectory().createDirectory() && writer.LoadUserData ({}, package.getFullPathName(), "1", TzDownloadType::freecontent, {});

    if (isWritten)
        writer.AddData (std::make_unique<juce::MemoryInputStream> (text.getMemoryBlock(), true), "Preset.xml", QFFContentType::xml);

    if (! isWritten || ! writer.WriteFile())
        fail ("the preset can't be written");
}
