// Whole installs: a disc or package as a stranger could make it, in a home where the user has files of his own. What stands there before
// has to stand there afterwards, and when the item is uninstalled.
#pragma once

#include <fuzz/Readers.h>

bool readInstall (const Bytes&, const juce::File&);

// Changes a name, a value of a document or the order of files, as the fuzzer would hardly do by chance.
Bytes changeInstall (const Bytes&, unsigned seed, const std::function<Bytes (const Bytes&)>& changeBytes);
