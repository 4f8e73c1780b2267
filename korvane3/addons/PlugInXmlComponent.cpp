/*
 * Draws one page of a package's description and, when it is live, fills it with controls. The
 * constructor loads the pictures and adds the controls, so painting reads no files. What is
 * painted goes down in a fixed order: texts, frames, filled areas, then pictures, so a later kind
 * covers an earlier one. The pictures are held with pointers into the description, which is why
 * that must outlive the component.
 */
#include <korvane3/addons/PlugInXmlComponent.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Documents.h>
#include <qffcodec/EntryStream.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/buttons/StateButtons.h>
#include <widgetry/dialogs/FolderField.h>
#include <widgetry/skin/SkinSelector.h>

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

// A size of 0 stands for one that the description doesn't give.
static juce::Font fontFor (const PlugInUIData& item, float usualSize = 12)
{
    return theSkin().getFont (item.fontSize > 0 ? item.fontSize : usualSize);
}

PlugInXmlComponent::PlugInXmlComponent (const QFFileReader& package, const PlugInUIData& description, Use use) : page (description)
{
    // The window waits for all of them. One that turns out to be broken at its end has taken as long as another.
    constexpr double longestWork = 3;
    const auto start = desktop::secondsOfWork();
    // One allowance for the whole page: what a picture takes is missing for those after it. One of
    // 1000 x 500 takes 500,000.
    auto pixelsLeft = PictureLimit::ofPreview;

    // The time is looked at before a picture is begun, so one begun after 2.9 seconds is still
    // finished. The rest are left out then, and the page shows without them.
    for (const auto* picture : page.findAll (PlugInUIData::picture))
        if (const auto place = desktop::secondsOfWork() - start < longestWork ? package.Describe (picture->fileName, picture->contentType)
                                                                              : std::nullopt)
        {
            EntryStream stream (*place);
            const PictureLimit limit (pixelsLeft);
            const auto image = media::loadForeignPicture (stream);
            // Widened before it is multiplied, or the product of two large sides could overflow an
            // int.
            pixelsLeft -= int64_t (image.getWidth()) * image.getHeight();
            pictures.emplace_back (picture, image);
        }

    // The page itself takes no clicks. A painted one lets them through to what lies behind it, a
    // live one still passes them to its controls.
    setInterceptsMouseClicks (false, use == live);

    if (use == live)
        for (const auto& item : page.children)
            addControl (item);
}

void PlugInXmlComponent::addControl (const PlugInUIData& item)
{
    std::unique_ptr<juce::Component> control;

    switch (item.type)
    {
        case PlugInUIData::hyperlink:
        {
            auto link = std::make_unique<LinkButton> (item.caption);
            link->font = fontFor (item);
            link->colour = SkinColour::BatchItemBorderSelectedColour;
            link->justification = juce::Justification::centred;
            // The address is copied, so the click doesn't depend on the item.
            link->onClick = [address = item.link] { desktop::openAddress (address); };
            control = std::move (link);
            break;
        }

        case PlugInUIData::textField:
        {
            auto field = std::make_unique<juce::TextEditor> (item.caption);
            field->setFont (theSkin().getFont (12.0f));
            field->setSelectAllWhenFocused (true);
            control = std::move (field);
            break;
        }

        case PlugInUIData::radioButton:
        {
            auto button = std::make_unique<CheckButton> (item.caption);
            // Buttons of one group and parent switch each other off, so one choice holds for the
            // whole page.
            button->setRadioGroupId (25);
            control = std::move (button);
            break;
        }

        case PlugInUIData::locationChooser:
        {
            auto field = std::make_unique<FolderField> ("Select the folder", juce::File());
            field->isStrict = true;
            field->setButton (item.caption, 87, 10);
            control = std::move (field);
            break;
        }

        case PlugInUIData::imageButton:    control = std::make_unique<KvImageButton> (item.caption); break;
        // Kinds that paint() draws end here, as do those without a control of their own, such as a
        // check box.
        default:                           return;
    }

    control->setBounds (item.bounds);
    addAndMakeVisible (controls.add (control.release()));
}

void PlugInXmlComponent::paint (juce::Graphics& g)
{
    auto& skin = theSkin();

    // The y given here is the baseline of the first line, so the letters stand above the top of
    // the bounds. The height isn't used.
    for (const auto* text : page.findAll (PlugInUIData::text))
    {
        g.setColour (text->colour.value_or (skin.getDialogboxTextColour()));
        g.setFont (fontFor (*text));
        g.drawMultiLineText (text->caption, text->bounds.getX(), text->bounds.getY(), text->bounds.getWidth());
    }

    for (const auto* frame : page.findAll (PlugInUIData::frame))
    {
        g.setColour (skin.getPrefTabComOuterLineColour());
        // The two outlines are one pixel apart and fill the bounds together: for 100 x 50 both are
        // 99 x 49, the second one moved by 1, 1.
        g.drawRect (frame->bounds.withTrimmedRight (1).withTrimmedBottom (1));
        g.setColour (skin.getPrefTabComInnerLineColour());
        g.drawRect (frame->bounds.withTrimmedRight (1).withTrimmedBottom (1).translated (1, 1));
    }

    g.setColour (skin.getBackgroundColour());

    for (const auto* area : page.findAll (PlugInUIData::filledRectangle))    // one without a colour has that of the one before
    {
        if (area->colour)
            g.setColour (*area->colour);

        g.fillRect (area->bounds);
    }

    // Pictures are drawn with the opacity of the last colour, so a translucent area would make
    // them translucent as well.
    g.setOpacity (1);

    for (const auto& [item, picture] : pictures)
        if (picture.isValid())
            g.drawImage (picture, item->bounds.toFloat());
}
