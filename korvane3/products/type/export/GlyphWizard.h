// The wizard that writes the glyphs of a font as pictures, or as a font for LiveType when the program's state says so.
#pragma once

#include <korvane3/products/type/export/GlyphExport.h>

namespace TzFontsWizardDialog
{
    void run (KvBatchItemDS&);

    // Why nothing can be exported to the place that the settings name, for the user; empty when it can.
    juce::String CheckOutputFolderExist (const KvBatchItemDS&);
}
