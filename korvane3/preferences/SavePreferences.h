// For changes that the user makes: when the preferences can't be written, he is told. Message thread.
#pragma once

void savePreferences();
