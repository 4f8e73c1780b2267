#include <korvane3/products/type/TextOutputPanel.h>
#include <korvane3/data/state/SavePresetLogin.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/ExternalEditor.h>
#include <korvane3/products/type/TextSettings.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <korvane3/remixer/panels/ImageQualityOption.h>
#include <korvane3/remixer/panels/PictureQualityRows.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/ChoosePathDialog.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::dontSendNotification;

static juce::String& layerEditorPath()            { return KvUserPreferences::getInstance()->general().photoshopPath; }
static bool exists (const juce::String& path)     { return File::isAbsolutePath (path) && desktop::isThere (File (path)); }

LettrifyOutputSettings::LettrifyOutputSettings()
{
    // The number of an entry is the value that it stands for.
    format.addItemList (LettrifyItemOutputSettings::getFormatNames(), kFormatPng);
    quality.addItemList ({ "Smooth", "Crisp", "Sharp" }, (int) ImageQuality::smooth);
    PictureQualityRows::addScalings (scaling);
    layers.addItemList ({ "Each character in separate layer", "Each word in separate layer", "Phrase in layer" }, 1);
    layers.addSeparator();
    layers.addItem ("Entire text in a layer", 4);

    const auto step = [this] (auto change)
    {
        return edits ([this, change]
        {
            const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };
            change();
        });
    };
    format.onChange = step ([this] { output->chooseFormat ((outputFormat) format.getSelectedId()); show(); });
    quality.onChange = step ([this] { output->imageQuality = (ImageQuality) quality.getSelectedId(); });
    scaling.onChange = step ([this] { output->fontScalingQuality = scaling.getSelectedId(); });
    layers.onChange = step ([this] { output->psdRenderingType = layers.getSelectedId(); });
    subLayers.onClick = step ([this] { output->preserveSubLayers = subLayers.getToggleState(); show(); });
    groups.onClick = edits ([this] { categorize(); });
    groups.setTooltip ("(Requires Adobe Photoshop CS2 or above to be installed)");
    visibleOnly.onClick = step ([this] { output->renderVisibleLayersOnly = visibleOnly.getToggleState(); });

    for (auto* button : { &options, &samples, &help })
    {
        button->setImages ({ "movie_settings_nor.png"_skin, "movie_settings_over.png"_skin });
        button->setClickingTogglesState (false);
    }

    help.setImages ({ "info_tooltip_nor.png"_skin, "info_tooltip_over.png"_skin });
    help.setTooltip ("Layer output options for Photoshop");
    help.onClick = [] { desktop::openDocument (Utilities::getCurrentWorkingDirectory().getChildFile ("psdHelp.htm")); };
    samples.setTooltip ("Image Quality");
    samples.onClick = whileEditing ([this] { chooseQuality(); });
    standardXml.onClick = whileEditing ([this] { saveStandardXml(); });
    options.setTooltip ("Format Options");
    options.onClick = whileEditing ([this] { chooseOptions(); });

    autoName.setTooltip ("The file is named after the text");
    autoName.onClick = step ([this] { switchAutoName(); });

    addChildComponent (converter);
    setItemBatchData (nullptr);
}

void LettrifyOutputSettings::resized()
{
    table.setBounds (getLocalBounds().withHeight (table.getNeededHeight()));
    converter.setBounds (getLocalBounds().withTop (table.getBottom()).reduced (4));
}

void LettrifyOutputSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    table.setEnabled (take (newItem, output));
    nameOfUser.clear();

    if (output != nullptr && found.item != item->itemNumber)
        found = { item->itemNumber, getWords(), output->saveName };

    nameAfterText();
    show();
}

juce::String LettrifyOutputSettings::getWords() const
{
    return dynamic_cast<const LettrifySettings&> (*item->itemSettings).editor.getText();
}

void LettrifyOutputSettings::chooseOptions()
{
    const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };

    if (output->engineSettings != nullptr && output->engineSettings->DoUserDialog())
        batchChanged();
}

void LettrifyOutputSettings::chooseQuality()
{
    if (const auto chosen = ImageQualityOptionComp::runModally ((int) output->imageQuality); chosen && output != nullptr)
    {
        const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };
        output->imageQuality = (ImageQuality) *chosen;
        batchChanged();
        show();
    }
}

// The picture editor makes the groups, after the render.
void LettrifyOutputSettings::categorize()
{
    if (groups.getToggleState() && ! exists (layerEditorPath()))
    {
        FakeWindow window ("Korvane 3 - Choose Location", false);
        auto& content = window.setContentComponent (std::make_unique<KvChooseEditorContent> ("Choose photoshop Editor", layerEditorPath(),
                                                                                             KvChooseEditorContent::forFile,
                                                                                             "Please locate installation path of Adobe "
                                                                                             "Photoshop CS2 or above"));
        content.showIcon = false;
        window.setBounds (Utilities::getXY (420, 140));

        if (window.runModalLoop() == 1 && exists (content.getApplicationPath()))
            layerEditorPath() = content.getApplicationPath();
    }

    const bool areWanted = groups.getToggleState() && exists (layerEditorPath()) && mayStart (File (layerEditorPath()));

    if (output != nullptr)
    {
        const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };
        output->categorizeGroups = areWanted;
    }

    show();
}

// For those who make font volumes: how the sample of their looks is laid out.
void LettrifyOutputSettings::saveStandardXml()
{
    const auto& editor = dynamic_cast<const LettrifySettings&> (*item->itemSettings).editor;
    juce::XmlElement sample ("StandardData");
    sample.addChildElement (editor.SaveBatchList().release());
    sample.addChildElement (editor.GetTextElement().release());

    if (const auto file = Utilities::chooseFileToSave ("Choose a location to save the Standard Xml Files", "*"); file != File()
         && ! desktop::UnfinishedFile::write (desktop::behindLink (file), sample))
        Utilities::showErrorMessageDialog (TzDialogError, "'" + file.getFileName() + "' could not be written.");
}

void LettrifyOutputSettings::followWords()
{
    if (output == nullptr || ! output->autoName)
        return;

    if (const auto words = getWords(); words != found.words)
        output->nameAfter (words);
    else
        output->saveName = found.name;
}

void LettrifyOutputSettings::nameAfterText()
{
    followWords();

    if (auto* list = KvGuiManager::getInstance()->batchPanel.get(); list != nullptr && output != nullptr)
        list->repaint();    // it has the name, too

    place.show (item);
    place.setNameEditable (output == nullptr || ! output->autoName);
}

// Who has only tried it has his own name again.
void LettrifyOutputSettings::switchAutoName()
{
    output->autoName = autoName.getToggleState();

    if (output->autoName)
    {
        nameOfUser = output->saveName;
        output->nameAfter (getWords());
        found = { item->itemNumber, getWords(), output->saveName };
    }
    else if (nameOfUser.isNotEmpty())
        output->saveName = std::exchange (nameOfUser, {});

    nameAfterText();
}

void LettrifyOutputSettings::handleNotification (VIDEOSETTINGS_MSG code, EventData, bool&)
{
    if (code == SettingsMessage::layerEditedOnCanvas)
        nameAfterText();
    else if (code == SettingsMessage::outputFormatChanged)
        show();
}

void LettrifyOutputSettings::show()
{
    const bool hasLayers = output != nullptr && output->outputFormat == kFormatLayeredDocument;

    options.setEnabled (! hasLayers);    // its options are rows

    for (auto* row : { &layersRow, &groupsRow, &subLayersRow, &visibleOnlyRow })
        table.setShown (*row, hasLayers);

    table.setShown (authorsRow, SavePresetLogin::getInstance().isLoggedIn());
    converter.setVisible (SavePresetLogin::getInstance().isLoggedIn());

    if (output != nullptr)
    {
        const bool isOpaque = output->outputFormat == kFormatJpeg || output->outputFormat == kFormatBmp;
        format.setSelectedId (output->outputFormat, dontSendNotification);
        format.setTooltip (isOpaque ? "This format has no transparency: the text is written on the colour of the canvas."
                                    : "The file is transparent around the letters, whatever colour stands behind the preview.");
        quality.setSelectedId ((int) output->imageQuality, dontSendNotification);
        scaling.setSelectedId (output->fontScalingQuality, dontSendNotification);
        layers.setSelectedId (output->psdRenderingType, dontSendNotification);
        subLayers.setToggleState (output->preserveSubLayers, dontSendNotification);
        groups.setToggleState (output->categorizeGroups && exists (layerEditorPath()), dontSendNotification);
        visibleOnly.setEnabled (output->preserveSubLayers);
        visibleOnly.setToggleState (output->renderVisibleLayersOnly, dontSendNotification);
        autoName.setToggleState (output->autoName, dontSendNotification);
    }

    KvSettingsView::layOutAround (*this);
}
