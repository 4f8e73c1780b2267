// The pages of the wizard that installs a package. The package paints them itself.
#pragma once

#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/addons/PlugInXmlComponent.h>
#include <kit/wizard/WzrdTab.h>

class PlugInPage : public WzrdTab
{
public:
    juce::String getHeader() override           { return {}; }
    juce::String getInfo() override             { return {}; }

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    PlugInPage (const AddOnPackage&, const PlugInUIData& page);

    const AddOnPackage& package;
    const PlugInUIData& page;
    std::unique_ptr<PlugInXmlComponent> picture;
};

// Some packages let the user choose what comes with them: everything, or some kinds of previews.
class PlugInIntroTab : public PlugInPage
{
public:
    PlugInIntroTab (const AddOnPackage&, const PlugInUIData& page);

    juce::String getBackButtonName() override   { return {}; }
    bool willDeSelect (bool isLast) override;

private:
    void addChoices();

    std::array<std::unique_ptr<juce::ToggleButton>, 6> boxes;    // null: not offered
    std::array<std::unique_ptr<juce::ToggleButton>, 2> ways;     // everything, or what is ticked
};

class PlugInBrowseTab : public PlugInPage
{
public:
    PlugInBrowseTab (const AddOnPackage&, const PlugInUIData& page);

private:
    std::unique_ptr<juce::ToggleButton> choice;
};

// Installs when it is reached. What is shown changes when all is done.
class PlugInProgressTab : public PlugInPage, juce::Timer
{
public:
    PlugInProgressTab (const AddOnPackage&, const PlugInUIData& during, const PlugInUIData& afterwards, bool closesWhenDone);

    PlugInInstallThread::Place place;           // of templates; set by the page before
    double requiredSpace = 0;                   // gigabytes
    std::function<void (int result)> close;     // the wizard

    bool hasInstalled() const                   { return thread != nullptr && thread->hasInstalled(); }
    void StopThread()                           { if (thread != nullptr) thread->cancel(); }
    bool IsShowGuide() const                    { return guide != nullptr && guide->getToggleState(); }

    juce::String getNextButtonName() override   { return {}; }
    juce::String getBackButtonName() override   { return {}; }
    juce::String getCancelButtonName() override { return hasInstalled() && ! isTimerRunning() ? "Done" : "Cancel"; }
    void willSelect() override                  { StartInstallation(); }

    void paintOverChildren (juce::Graphics&) override;

private:
    void StartInstallation();
    void timerCallback() override;
    void askForDisc (const juce::String& request);
    void end();

    const PlugInUIData& afterwards;
    const bool closesWhenDone;
    std::unique_ptr<PlugInInstallThread> thread;
    double progress = 0;
    juce::ProgressBar bar { progress };
    std::unique_ptr<juce::ToggleButton> guide;
};
