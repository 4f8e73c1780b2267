/*
 * Previews a layered picture, or shows its source file dimmed and disabled while the document is
 * copied as it is. setItem works out isDimmed and loads the picture, and paint draws it over what
 * the base class paints. When a notification arrives after copyPSD has changed, the item is set
 * again, which brings the whole state up to date.
 */
#include <korvane3/products/layered/remixer/LayeredPreview.h>
#include <korvane3/products/layered/Quillora.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/ToolTips.h>

bool KvQuilloraPlayerComponent::copiesDocument() const
{
    const auto* settings = dynamic_cast<const KvQuilloraSettings*> (videoSettings);
    return settings != nullptr && settings->copyPSD;
}

bool KvQuilloraPlayerComponent::setItem (KvBatchItemDS* item)
{
    const bool hasItem = KvVideoPlayerComponent::setItem (item);
    isDimmed = hasItem && copiesDocument();
    ToolTips::explainDisabled (*this, isDimmed ? dynamic_cast<const KvQuilloraSettings&> (*videoSettings).getWhatToDoFirst() : "");
    // The previous item's picture must go even if no new one can be loaded; paint draws nothing
    // for an invalid image.
    picture = {};

    if (isDimmed)
        if (const auto* layer = videoSettings->composition->GetLayerAt (0))
            if (const auto* source = Project::GetInstance().GetSourceWithId (layer->GetSourceId()); source != nullptr
                 && source->file.existsAsFile())
                picture = media::loadForeignPicture (source->file);

    bottomToolBar.setVisible (! isDimmed);
    setEnabled (! isDimmed);
    setAlpha (isDimmed ? 0.4f : 1.0f);
    return hasItem;
}

void KvQuilloraPlayerComponent::handleNotification (VIDEOSETTINGS_MSG message, EventData data, bool& goOn)
{
    // isDimmed holds the choice as last shown. If it differs from the settings, setting the item
    // again takes the place of the base class's handling of this message.
    if (currentItem != nullptr && copiesDocument() != isDimmed)
    {
        if (transformCanvas != nullptr && transformCanvas->isMaskMode())    // the panels must know that it ends
            setMaskMode (false, true);

        setItem (currentItem);
    }
    else
        KvVideoPlayerComponent::handleNotification (message, data, goOn);
}

void KvQuilloraPlayerComponent::paint (juce::Graphics& g)
{
    KvVideoPlayerComponent::paint (g);

    if (picture.isValid())
        g.drawImage (picture, getCanvasArea().reduced (10).toFloat(), juce::RectanglePlacement::centred);
}
