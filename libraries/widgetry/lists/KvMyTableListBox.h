// A table in the look of the skin: framed, with lines between the columns down to its end. The columns always fill its width; then the
// user can widen them beyond it.
#pragma once

#include <toolkit/toolkit.h>

class KvMyTableListBox : public juce::TableListBox
{
public:
    using TableListBox::TableListBox;

    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
};
