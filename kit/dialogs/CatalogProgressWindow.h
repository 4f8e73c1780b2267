// The progress window of installs and other work on the catalog: an error can be tried again, skipped, or ends the work.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class KvCatalogProgressWindow : public TzThreadWithProgressWindow
{
protected:
    int threadReportedError (juce::Thread*, const juce::String& message) override;
};
