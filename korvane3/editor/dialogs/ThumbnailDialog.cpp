#include <korvane3/editor/dialogs/ThumbnailDialog.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/text/SkinCaption.h>

ThumbnailDialog::ThumbnailDialog (const juce::String& title) : FakeWindow (title, false)
{
    struct Body : DialogContent
    {
        explicit Body (const juce::String& name) : DialogContent (name) {}
    };

    auto& body = setContentComponent (std::make_unique<Body> (title));
    body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
    place (thumbnail, { 15, 20, 120, 90 });
}

void ThumbnailDialog::Thumbnail::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (26, 26, 26));
    ImageComponent::paint (g);
}

void ThumbnailDialog::place (juce::Component& part, juce::Rectangle<int> bounds)
{
    part.setBounds (bounds);
    getContentComponent()->addAndMakeVisible (part);
}

juce::Label& ThumbnailDialog::addText (const juce::String& text, juce::Rectangle<int> bounds)
{
    auto& label = *texts.add (new SkinCaption (text, SkinColour::DialogboxTextColour));
    place (label, bounds);
    return label;
}

int ThumbnailDialog::run()
{
    const MenuBarLock lock;
    setBounds (Utilities::getXY (390, 220));
    return runModalLoop();
}
