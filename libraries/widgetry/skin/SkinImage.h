// The skin's pictures by name: g.drawImageAt ("knob_top.png"_skin, x, y). A name that the skin doesn't have doesn't compile.
// Pictures are decoded once and shared, so never draw into one.
#pragma once

#include <toolkit/toolkit.h>
#include <skin/SkinImageNames.h>

class SkinImage
{
public:
    constexpr SkinImage() = default;          // no picture
    constexpr SkinImage (const char* fileName, const char* folderName) : file (fileName), folder (folderName) {}

    // Most pictures lie in the folder "Common"; product tools have folders of their own.
    constexpr SkinImage in (const char* folderName) const    { return { file, folderName }; }

    juce::Image get() const;
    operator juce::Image() const    { return get(); }

    int getWidth() const     { return get().getWidth(); }
    int getHeight() const    { return get().getHeight(); }

private:
    const char* file = nullptr;
    const char* folder = nullptr;
};

// For names that are put together at run time, as those of a product's icons.
juce::Image skinImage (const juce::String& fileName, const juce::String& folderName = "Common");

// What the literal below keeps of its characters.
template <std::size_t size>
struct SkinImageName
{
    constexpr SkinImageName (const char (&characters)[size])    { std::copy_n (characters, size, text); }
    char text[size] {};
};

template <SkinImageName name>
constexpr SkinImage operator""_skin()
{
    static_assert (std::binary_search (std::begin (skin::imageNames), std::end (skin::imageNames), std::string_view (name.text)),
                   "the skin has no image of this name");
    return { name.text, "Common" };
}
