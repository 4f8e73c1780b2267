/*
 * Joins the controls of the song page to the settings of the item being edited. In the output
 * panel, show() carries settings to controls and changed() carries them back; the track table does
 * the same through its choice object and refreshTracks(). Controls are refreshed without
 * notification, so a refresh never counts as an edit. The page's constructor ties both panels to
 * the player, so that a change in one place appears in the others.
 */
#include <korvane3/products/songs/SongSettingsPage.h>
#include <korvane3/data/state/ProductLine.h>
#include <widgetry/ToolTips.h>
#include <widgetry/skin/SkinSelector.h>

using juce::dontSendNotification;

//---- What is written

KvAudioLHMOutputSettings::KvAudioLHMOutputSettings()
{
    alternatesRow = &mixTable.addRow ("Include Alternate Layers", { alternates });
    clickRow = &mixTable.addRow ("Export Click Track", { click });
    mixTable.addRow ("Normalize", { normalise });
    addAndMakeVisible (mixTable);

    for (auto* choice : { &oneFile, &filePerLayer })
    {
        choice->setRadioGroupId (1, dontSendNotification);
        // Only the button that is now on acts, so a switch between the two makes one change even
        // if the other reports being turned off.
        choice->onClick = edits ([this, choice] { if (choice->getToggleState()) changed(); });
        choice->setColour (juce::ToggleButton::textColourId, SkinSelector::getSkinInstance().getSettingsHeaderTextColour());
        addAndMakeVisible (choice);
    }

    for (auto* box : { &alternates, &click, &normalise })
        box->onClick = edits ([this] { changed(); });

    show();
}

int KvAudioLHMOutputSettings::getSettingsComponentHeight()
{
    // The same three parts that resized() stacks: the two buttons, the table of the mix and the
    // table of the base class.
    return SettingsTable::rowHeight + mixTable.getNeededHeight() + table.getNeededHeight();
}

void KvAudioLHMOutputSettings::resized()
{
    auto area = getLocalBounds();
    auto choices = area.removeFromTop (SettingsTable::rowHeight).withTrimmedTop (3).withTrimmedLeft (3);
    oneFile.setBounds (choices.removeFromLeft (getWidth() / 2));
    filePerLayer.setBounds (choices);
    mixTable.setBounds (area.removeFromTop (mixTable.getNeededHeight()));
    table.setBounds (area);
}

void KvAudioLHMOutputSettings::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getLinesDrawnColour());
    g.fillRect (0, SettingsTable::rowHeight - 1, getWidth(), 1);
}

void KvAudioLHMOutputSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    KvAudioRemixerOutput::setItemBatchData (newItem);
    // The item, mix and files have to be set before show(), which takes a non-null item as proof
    // that the other two can be used.
    take (newItem, mix, files);
    show();
}

void KvAudioLHMOutputSettings::show()
{
    const bool isEdited = item != nullptr, isSplit = isEdited && files->splitIntoTracks;

    for (auto* control : { &oneFile, &filePerLayer, &click })
        control->setEnabled (isEdited);

    alternates.setEnabled (isSplit);
    normalise.setEnabled (isEdited && ! isSplit);
    // Without an item the hints stay empty, because choosing the other mode wouldn't enable the
    // boxes.
    ToolTips::explainDisabled (alternates, isEdited ? "Choose One File Per Layer first" : "");
    ToolTips::explainDisabled (normalise, isEdited ? "Choose One File first" : "");

    if (! isEdited)
        return;

    mixTable.setShown (*alternatesRow, mix->hasOptionalTracks);
    mixTable.setShown (*clickRow, mix->hasClickTrack);
    oneFile.setToggleState (! isSplit, dontSendNotification);
    filePerLayer.setToggleState (isSplit, dontSendNotification);
    // With one file the box is unticked although the setting may still be on, so in that mode the
    // box can't be read back as the setting.
    alternates.setToggleState (isSplit && mix->exportAllOptionalTracks, dontSendNotification);
    click.setToggleState (mix->exportClickTrack, dontSendNotification);
    normalise.setToggleState (files->shouldBeNormalized, dontSendNotification);
}

void KvAudioLHMOutputSettings::changed()
{
    // The exchange gives the mode before the click, which is the one the box was drawn for. Going
    // from one file to a file per layer, a stored choice of alternates survives the unticked box
    // and show() ticks it again. Going back, the box is read a last time and its value kept.
    if (std::exchange (files->splitIntoTracks, filePerLayer.getToggleState()))    // else its box shows none
        mix->exportAllOptionalTracks = alternates.getToggleState();

    // This box shows its setting in both modes, even while disabled, so it can be read each time.
    files->shouldBeNormalized = normalise.getToggleState();
    mix->exportClickTrack = click.getToggleState();
    show();
    notifyTarget (SettingsMessage::soundSettingsChanged);
    juce::NullCheckedInvocation::invoke (onChange);
}

void KvAudioLHMOutputSettings::handleNotification (VIDEOSETTINGS_MSG message, EventData data, bool& goOn)
{
    KvAudioRemixerOutput::handleNotification (message, data, goOn);

    // The message may come from another panel that edits the same item. Since show() sends nothing
    // itself, the answer doesn't start a new round.
    if (message == SettingsMessage::soundSettingsChanged)
        show();
}

void SongPresets::saveOwnOutput (const KvBatchItemDS& item, juce::XmlElement& element) const
{
    // The item has to be a song: a cast to a reference throws for settings of another kind.
    const auto& files = dynamic_cast<const KvLayerhumOutputSettings&> (*item.outputSettings);
    const auto& mix = dynamic_cast<const KvLayerhumSettings&> (*item.itemSettings);
    element.setAttribute ("OneFilePerLayer", files.splitIntoTracks ? 1 : 0);
    element.setAttribute ("Normalize", files.shouldBeNormalized ? 1 : 0);
    element.setAttribute ("AlternateLayers", mix.exportAllOptionalTracks ? 1 : 0);
    element.setAttribute ("ClickTrack", mix.exportClickTrack ? 1 : 0);
}

// Presets of earlier versions leave the other tracks as they are.
void SongPresets::loadOwnOutput (KvBatchItemDS& item, const juce::XmlElement& element) const
{
    // This tests the line that the preset was saved for, not the item. Presets of other lines
    // change nothing here.
    if (kindOf ((ProductTypes) element.getIntAttribute ("ProductType")) != ItemKind::song)
        return;

    auto& files = dynamic_cast<KvLayerhumOutputSettings&> (*item.outputSettings);
    auto& mix = dynamic_cast<KvLayerhumSettings&> (*item.itemSettings);
    files.splitIntoTracks = element.getBoolAttribute ("OneFilePerLayer");
    files.shouldBeNormalized = element.getBoolAttribute ("Normalize");
    // An option that the song doesn't offer always ends up off. If it is offered but the preset
    // lacks the attribute, the present choice stays.
    mix.exportAllOptionalTracks = mix.hasOptionalTracks && element.getBoolAttribute ("AlternateLayers", mix.exportAllOptionalTracks);
    mix.exportClickTrack = mix.hasClickTrack && element.getBoolAttribute ("ClickTrack", mix.exportClickTrack);
}

//---- The tracks

void KvAudioLHMEffects::setItemBatchData (KvBatchItemDS* newItem)
{
    KvLayerhumProductData* song = nullptr;
    // Dropped before the item changes, so that refreshTracks() does nothing while the rows still
    // belong to the former song.
    choice.reset();
    table.setEnabled (take (newItem, song));

    if (item == nullptr)    // the tracks stay in view
        return;

    // The table is emptied first, because it shows controls that are owned by the rows.
    table.clear();
    rows.clear();
    choice.emplace (*item);

    for (int i = 0; i < choice->getNumRows(); ++i)
    {
        const auto& track = choice->song.tracks[(size_t) i];
        auto& row = *rows.emplace_back (std::make_unique<Row>());
        // Each callback keeps its own copy of this. All rows are refreshed, not just the one
        // clicked, since a take may be linked to takes of other tracks.
        const auto changed = [this]
        {
            refreshTracks();

            if (onChoice != nullptr)
                onChoice();
        };

        row.isOn.onClick = whileEditing ([this, i, changed]
        {
            choice->setOn (i, rows[(size_t) i]->isOn.getToggleState());
            changed();
        });
        // The order matters: changed() lets the player take over the new choice before onTake
        // starts it playing.
        row.takes.onChange = whileEditing ([this, i, changed]
        {
            choice->setTake (i, rows[(size_t) i]->takes.getSelectedId());
            changed();
            juce::NullCheckedInvocation::invoke (onTake);
        });
        // The take numbers serve as the item IDs: a row whose first take is 4 and that has three
        // names gets 4, 5 and 6. The selected ID can thus go to setTake as it is, and getTake back
        // to the box.
        row.takes.addItemList (track.trackNames, choice->song.GetTrackIndexsForTrack (i).front());

        row.link.setImage ("link_on.png"_skin, juce::RectanglePlacement::doNotResize);
        row.link.setTooltip ("The takes of other tracks change with this one");

        // The first name labels the row. A row with a single take gets only its switch, and the
        // link sign needs both several takes and links.
        if (track.trackNames.size() > 1 && ! track.links.empty())
            table.addRow (track.trackNames[0], { { row.isOn, 20 }, row.takes, { row.link, 12 } });
        else if (track.trackNames.size() > 1)
            table.addRow (track.trackNames[0], { { row.isOn, 20 }, row.takes });
        else
            table.addRow (track.trackNames[0], { { row.isOn, 20 } });
    }

    refreshTracks();
    table.resized();
}

void KvAudioLHMEffects::refreshTracks()
{
    for (int i = 0; choice && i < (int) rows.size(); ++i)
    {
        auto& row = *rows[(size_t) i];
        row.isOn.setToggleState (choice->isOn (i), dontSendNotification);
        row.takes.setSelectedId (choice->getTake (i), dontSendNotification);
    }
}

//---- The page

KvLayerhumSettingsUI::KvLayerhumSettingsUI()
{
    // The preview must hold a player of this type, or the cast throws while the page is built.
    auto& player = dynamic_cast<LhmComponent&> (*preview.getPlayer());
    // A change in the player refreshes the table and the output panel. Neither refresh calls
    // onChoice or onChange, so the change doesn't return to the player.
    player.onChoice = [this] { tracks.refreshTracks(); output.show(); };
    tracks.onChoice = output.onChange = [&player] { player.refreshTracks(); };
    tracks.onTake = [&player] { player.startPlaying(); };
    presets.connect ({ &settings, &output });
}
