// What the window reads of a document that the user opens: the file itself or, when a server has it, a copy that a thread has fetched. The
// window would stand still for as long as the server takes. Of what others can change meanwhile it is a copy, too.
#pragma once

#include <toolkit/toolkit.h>

class DocumentAtHand
{
public:
    // Message thread. `contents` is the path by which the document was opened; `keeper` holds that open.
    DocumentAtHand (const juce::File& document, const juce::File& contents, std::shared_ptr<const void> keeper = nullptr);
    JUCE_DECLARE_NON_COPYABLE (DocumentAtHand)

    bool isGivenUp() const                    { return hasUserEnough; }
    const juce::File& get() const noexcept    { return contents; }    // good for as long as this lives

private:
    struct Copy;
    std::shared_ptr<Copy> copy;
    juce::File contents;
    bool hasUserEnough = false;
};
