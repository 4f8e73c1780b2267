// The wizard that writes the glyphs of a font as pictures, or as a font for LiveType when the program's state says so.
#pragma once

#include <korvane3/products/type/export/GlyphExport.h>

class WzrdDialogContent;

// The pictures at the left of each page, by which the user goes to another one.
class ButtonContentComponent : public juce::Component
{
public:
    ButtonContentComponent (WzrdDialogContent&, int page, bool isForLiveType);

    static int getWidthFor (bool isForLiveType)    { return isForLiveType ? 153 : 103; }
    void resized() override;

private:
    const bool isForLiveType;
    std::vector<std::unique_ptr<juce::Button>> buttons;
};

namespace TzFontsWizardDialog
{
    void run (KvBatchItemDS&);

    // Why nothing can be exported to the place that the settings name, for the user; empty when it can.
    juce::String CheckOutputFolderExist (const KvBatchItemDS&);
}
