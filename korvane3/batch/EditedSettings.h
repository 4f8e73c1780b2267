// The item whose settings the settings card shows: what the card's panels show is not yet in the item.
#pragma once

bool hasSettingsCard();
void takeEditedSettings();    // before the item is copied, stored or rendered
