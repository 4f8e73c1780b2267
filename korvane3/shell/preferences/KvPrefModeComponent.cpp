#include <korvane3/shell/preferences/KvPrefModeComponent.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>

KvPrefModeComponent::KvPrefModeComponent() : PreferencePanel (170)
{
    addGroup ("Tree Panel Default", 14, 48);
    treeDefault.addItem ("All Products", allProducts);
    treeDefault.addItem ("My Products", myProducts);
    treeDefault.setSelectedId (preferences().showAllProducts ? allProducts : myProducts, juce::dontSendNotification);
    treeDefault.setBounds (indent, 30, 130, 18);
    addAndMakeVisible (treeDefault);

    addGroup ("PlayBack", 80, 48);
    cachesPreviews.setToggleState (preferences().ramPreviewMode == GeneralPreferences::cacheInMemory, juce::dontSendNotification);
    cachesPreviews.setBounds (indent, 93, 300, 22);
    cachesPreviews.onClick = [this]
    {
        if (! cachesPreviews.getToggleState())
            Utilities::showErrorMessageDialog (TzDialogNotification, "Video and Audio may not sync !!!");
    };
    addAndMakeVisible (cachesPreviews);
}

void KvPrefModeComponent::update()
{
    constexpr auto noCache = GeneralPreferences::RamPreviewMode (2);
    preferences().ramPreviewMode = cachesPreviews.getToggleState() ? GeneralPreferences::cacheInMemory : noCache;

    if (const bool showAll = treeDefault.getSelectedId() == allProducts; showAll != std::exchange (preferences().showAllProducts, showAll))
        KvEventHandler::getInstance()->handleEvent (Event::redrawProductTree);
}
