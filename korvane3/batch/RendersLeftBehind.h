// Renders that the user has cancelled while their drive is silent. What they use stays until the drive answers, or the program ends; by
// then all is saved, and the next start removes the files that they have begun. Message thread.
#pragma once

#include <kit/ProductTypes.h>

class KvBatchItemDS;
class KvItemRenderer;

// `waitForEnd` is called on a thread of its own.
void leaveBehind (std::shared_ptr<void> render, std::function<void()> waitForEnd);

// A worker that its window didn't wait for. Tells the user; the job is a render, or another one that writes files.
void leaveWorkerBehind (std::shared_ptr<void> allThatItUses, juce::Thread& worker, const char* job = "render");

// One that is left behind keeps the renderer of its line, and the next render gets another. Null: nothing can render it. Any thread.
KvItemRenderer* findFreeRenderer (const KvBatchItemDS&);
void leaveRendererBehind (ProductTypes line);

// As the program ends. False: some still work, or a decoder does, and use the render engine and all that would go next.
bool forgetRendersLeftBehind();

// What the user is told.
juce::String describeSilence (const juce::File& folder, const char* job = "render");
