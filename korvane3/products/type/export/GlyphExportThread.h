// Writes the chosen glyphs of a font into a new folder, while a window with two bars shows how far it is.
#pragma once

#include <korvane3/batch/DrivesInUse.h>
#include <korvane3/products/type/export/GlyphExport.h>
#include <widgetry/dialogs/KvThread.h>

class FontCharacterExporter;
class TzThreadWithProgressWindow;

class TzFontExportThread : public KvThread, public DrivesInUse
{
public:
    TzFontExportThread (const GlyphExport& e, TzThreadWithProgressWindow& w) : KvThread (" "), wanted (e), window (w) {}
    ~TzFontExportThread() override                 { stopThread (-1); }

    const juce::File& getFolder() const            { return folder; }    // that the last run has made
    bool isSkipped() const                         { return skipped; }

    void run() override;
    void skipToNext() override                     { skipped = true; }

private:
    juce::String exportGlyphs (const juce::String& root);
    juce::String writeAll (FontCharacterExporter&, const juce::File& place);
    juce::String nameOf (int code) const;

    const GlyphExport& wanted;
    TzThreadWithProgressWindow& window;
    juce::File folder;
    bool skipped = false;
};
