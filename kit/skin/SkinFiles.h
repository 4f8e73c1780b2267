// The files of a skin that came from the web. Its name becomes a path that is written and deleted, so each of these refuses one that
// isn't a skin's.
#pragma once

#include <widgetry/skin/KvZipImageCreator.h>

struct SkinFiles
{
    explicit SkinFiles (const juce::String& name);

    static bool isDefault (const juce::String& name)    { return name.equalsIgnoreCase ("Default"); }
    static bool isFitName (const juce::String& name);   // for a skin other than the default

    juce::File folder, archive, preview;                // none for a name that isn't fit; the default skin has its preview

    bool canBeRead() const;
    void remove() const;

    // Any thread. Takes from the archive only what lies below the skin's own name. A folder that can't be read goes to the trash.
    bool unpack (const KvZipImageCreator::Progress& = {}) const;
    bool needsUnpacking() const;                        // there is an archive and no skin that can be read
};
