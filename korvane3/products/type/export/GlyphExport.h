// What the user asks for when he exports the glyphs of a font.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/products/type/FontRecord.h>
#include <korvane3/products/type/TextOutputSettings.h>
#include <korvane3/products/type/TextSettings.h>
#include <kit/files/ForeignFileNames.h>

struct GlyphExport
{
    explicit GlyphExport (KvBatchItemDS& workingCopy)
        : item (workingCopy), font (dynamic_cast<LettrifyProductData&> (*item.productData)),
        text (dynamic_cast<LettrifySettings&> (*item.itemSettings)),
          output (dynamic_cast<LettrifyItemOutputSettings&> (*item.outputSettings))
    {
    }

    KvBatchItemDS& item;
    LettrifyProductData& font;
    LettrifySettings& text;                        // its face and its look
    LettrifyItemOutputSettings& output;

    juce::String glyphs;                           // each is written once
    juce::String glyphType;                        // how the user chose them
    int unitSize = 500;                            // pixels for the height of the font
    bool isForLiveType = false;                    // a font of movies instead of pictures

    juce::String getName() const
    {
        const auto name = juce::File::createLegalFileName (output.saveName).trimCharactersAtStart (" .");
        return Utilities::asVisibleName (name.isNotEmpty() ? name : juce::File::createLegalFileName (text.getFont().getTypefaceName()));
    }
};
