// Says that a disc is of a product line that this program doesn't know yet, with the picture that the disc brings for this, and where
// to learn more.
#pragma once

#include <kit/wizard/WzrdDialog.h>

class K3ProdNotSuppWizardDialog
{
public:
    K3ProdNotSuppWizardDialog (const juce::Image& picture, const juce::String& name);    // the picture may be none
    int ShowDialog()    { return wizard.run (863, 550); }

private:
    WzrdDialog wizard { "Korvane 3 - Unsupported Product" };
};
