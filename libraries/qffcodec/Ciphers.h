// The two ciphers of containers: one 64-bit block inside an entry's data, and whole texts of the header.
#pragma once

#include <toolkit/toolkit.h>

// The pass phrase of containers and the product id of most that the program writes; see InstallationSettings.h.
extern const char* const qffpassword;
extern const char* const gPresetProductID;

// In place. Only the numbers at bytes 0 and 32 change, and data of up to 64 bytes stays in clear. So a caller that holds the
// first 64 bytes of a longer entry may pass them with the entry's whole length.
constexpr int cipheredBytes = 64;
void EncryptFrame (char* data, unsigned long long length);
void DecryptFrame (char* data, unsigned long long length);

// An empty password leaves the text in clear. A wrong one gives an empty text.
juce::MemoryBlock EncryptText (const juce::String& text, const juce::String& password);
juce::String DecryptText (const void* data, size_t size, const juce::String& password);
