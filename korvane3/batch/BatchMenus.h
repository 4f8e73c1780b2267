// The menus of the batch list, and the question that it asks in several places.
#pragma once

class KvBatchComponent;
class KvBatchItemCell;
namespace juce { class Component; }

void showBatchOptions (KvBatchComponent&, juce::Component& button);
void showBatchItemMenu (KvBatchComponent&, KvBatchItemCell& pointedAt);    // for all that are selected

bool confirmClearing (const KvBatchComponent&);    // also true when the user doesn't want to be asked
