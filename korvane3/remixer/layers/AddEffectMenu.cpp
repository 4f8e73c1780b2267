#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/data/state/SavePresetLogin.h>

namespace
{
    struct Entry
    {
        const char* caption = nullptr;      // none: a line
        const char* effect = nullptr;       // its unique name
        const char* subMenu = nullptr;      // of effects that only preset authors use
    };

    // An effect shows up here as soon as the engine has one of that name.
    constexpr Entry entries[]
    {
        { "Blur", "ADBE Fast Blur" },
        { "Unsharpen Mask", "Unsharpen Mask" },
        {},
        { "Brightness/Contrast", "ADBE Brightness _ Contrast 2" },
        { "Hue/Saturation", "ADBE HUE SATURATION" },
        { "Invert", "ADBE Invert" },
        {},
        { "Simple Colorize", "Colorize V2" },
        { "Duo Colorize", "ADBE Tint V2" },
        { "Tri Colorize", "CC Toner V2" },
        { "Fill", "ADBE Fill" },
        {},
        { "Drop Shadow", "ADBE Drop Shadow" },
        { "Offset", "ADBE Offset" },

        { "Box Blur", "ADBE Box Blur", "Blur" },
        { "ColorBalance", "ADBE Color Balance 2", "Adjust" },
        { "CCThreshold", "CC Threshold", "Adjust" },
        { "CCThresholdRGB", "CC Threshold RGB", "Adjust" },
        { "ChannelMixer", "ADBE CHANNEL MIXER", "Adjust" },
        { "Threshold", "ADBE Threshold", "Adjust" },
        { "AlphaLevels", "ADBE Alpha Levels2", "Channels" },
        { "ShiftChannels", "ADBE Shift Channels", "Channels" },
        { "Mirror", "ADBE Mirror", "Distort" },
        { "ColorBalanceHLS", "ADBE Color Balance (HLS)", "ImageControl" },
        { "CheckerBoard", "ADBE Checkerboard", "Render" },
        { "CCLightSweep", "CC Light Sweep", "Render" },
        { "Grid", "ADBE Grid", "Render" },
        { "Ramp", "ADBE Ramp", "Render" },
        { "Emboss", "ADBE Emboss", "Stylize" },
        { "Glow", "ADBE Glo2", "Stylize" },
        { "Mosaic", "ADBE Mosaic", "Stylize" },
        { "Tile", "ADBE Tile", "Stylize" },
        { "Emboss", "ADBE Emboss", "Wipe" },
        { "Block Dissolve", "ADBE Block Dissolve", "Wipe" },
        { "Linear Wipe", "ADBE Linear Wipe", "Wipe" },
        { "Radial Wipe", "ADBE Radial Wipe", "Wipe" },
        { "BrightnessAndContrast", "CG_BrightnessAndContrast", "CGEffects" },
        { "CCToner", "CG_CCToner", "CGEffects" },
        { "ChannelMixer", "CG_ChannelMixer", "CGEffects" },
        { "ColorBalanceHLS", "CG_ColorBalanceHLS", "CGEffects" },
        { "CropAndStroke", "CG_CropAndStroke", "CGEffects" },
        { "Overlay", "Tz_Overlay", "Extras" },
        { "Motion Tile", "Motion Tile", "Extras" }
    };
}

juce::PopupMenu AddEffectMenu::create()
{
    juce::PopupMenu menu, forAuthors;
    std::vector<std::pair<juce::String, juce::PopupMenu>> subMenus;

    for (int id = 1; auto& entry : entries)
    {
        if (entry.caption == nullptr)
            menu.addSeparator();
        else if (Effect::getEffectByName (entry.effect) != nullptr)
        {
            if (entry.subMenu != nullptr && (subMenus.empty() || subMenus.back().first != entry.subMenu))
                subMenus.push_back ({ entry.subMenu, {} });

            (entry.subMenu != nullptr ? subMenus.back().second : menu).addItem (id, entry.caption);
        }

        ++id;
    }

    for (auto& [name, subMenu] : subMenus)
        forAuthors.addSubMenu (name, subMenu);

    if (SavePresetLogin::getInstance().isLoggedIn())
        menu.addSubMenu ("BetaEffects", forAuthors);

    return menu;
}

std::unique_ptr<Effect> AddEffectMenu::getEffect (int chosen)
{
    return chosen > 0 ? Effect::getEffectByName (entries[chosen - 1].effect) : nullptr;
}
