// The menus of the batch list, and the question that it asks in several places.
#pragma once

class KvBatchComponent;
namespace juce { class Component; }

void showBatchOptions (KvBatchComponent&, juce::Component& button);
void showBatchItemMenu (KvBatchComponent&);

bool confirmClearing();    // the user may not want to be asked again
