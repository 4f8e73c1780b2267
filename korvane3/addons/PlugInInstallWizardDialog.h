// The wizard of one package: an introduction for a plug-in, or the choice of what to install for templates; then the install. Message
// thread.
#pragma once

#include <korvane3/addons/PlugInPages.h>
#include <kit/wizard/WzrdDialog.h>

class PlugInInstallWizardDialog
{
public:
    explicit PlugInInstallWizardDialog (const AddOnPackage&);

    bool ShowDialog();                          // true: it is installed, whole
    bool IsShowGuide() const                    { return progress->IsShowGuide(); }

private:
    void addChoice (const AddOnPackage&);

    WzrdDialog window;
    PlugInProgressTab* progress = nullptr;      // one of the window's pages
};
