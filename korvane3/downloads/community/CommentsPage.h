// The page of comments on a shared preset, above the link with which the user leaves his own.
#pragma once

#include <widgetry/buttons/WordButton.h>

class CommentsView;

class TzCommentsComp : public juce::Component, juce::Timer
{
public:
    TzCommentsComp();
    ~TzCommentsComp() override;

    // Anything but a web address shows the page that says it is loading.
    void LoadUrl (const juce::String& address, const juce::String& presetUniqueId);
    juce::String getAddress() const    { return address; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Watcher;

    void leaveComment();
    void showOrHide();
    void showPage();
    void timerCallback() override;

    static constexpr int bandHeight = 20;
    juce::String address, uniqueId;
    std::unique_ptr<CommentsView> webView;    // a process of its own: only while it is wanted
    std::unique_ptr<Watcher> watcher;
    WordButton commentButton { "Leave a comment", true };
};
