// juce::String takes for granted that its bytes are UTF-8, and runs past their end when they aren't. So all bytes that become a
// string pass here first (patches/01-text-is-utf8.patch): names in a folder, in an archive, in a database.
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Nothing when the bytes are UTF-8 already. Otherwise each byte that is part of no character stands for its letter in Latin-1, so
// that names stay apart and none gains a dot or a slash. A file of such a name is listed, but can't be opened.
std::optional<std::string> mendUtf8 (std::string_view bytes);
