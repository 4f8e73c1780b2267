// A layout is a whole item in a package: its font, its words with their look and format, and how it is rendered.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

class LettrifyProductData;
class PackageWriter;

namespace PresetUtilities
{
    // From the stream that FontLayout::write makes, or an older one without its marker; null when it can't be read. Message thread.
    std::unique_ptr<KvBatchItemDS> LoadFontLayout (juce::InputStream&);
}

namespace FontLayout
{
    // With the picture behind the words, in place of its path: a layout is given to others. False: its look is too large to be read again.
    bool write (PackageWriter&, KvBatchItemDS&);

    // With the fonts of this machine. Null when the package is missing or damaged; the user is told that, and of a missing font.
    std::unique_ptr<KvBatchItemDS> load (const juce::File& package);

    std::unique_ptr<LettrifyProductData> readRecord (const juce::File& package);    // to list it; null likewise, without a word
}
