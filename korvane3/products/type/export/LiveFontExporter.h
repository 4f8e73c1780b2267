// Writes a font for the titling program LiveType: a movie of one frame for each glyph, one that shows the font, and a text that
// describes them.
#pragma once

#include <korvane3/products/type/export/GlyphFiles.h>

class LiveFontExporter
{
public:
    LiveFontExporter (const GlyphExport&, FontCharacterExporter&, const juce::File& folder);

    // Both are false when something could not be drawn or written.
    bool begin();                                                        // the head of the text, and the movie of the font
    bool ExportItem (int code, int index, const juce::File& movie);      // which lies in the folder

private:
    bool WriteDefaultValues();
    bool RenderPreviewMovie();
    bool append (const juce::String& block);

    const GlyphExport& wanted;
    FontCharacterExporter& glyphs;
    const juce::File folder, description;
};
