/*
 * Builds the path of the product folder, under the user's settings folder if one is set.
 */
#include <widgetry/ProgramState.h>
#include <platform/desktop/Folders.h>

juce::String ProgramState::getProductSpecificFolder() const
{
    const auto folder = userSettingsFolder.get();
    return (folder.isEmpty() ? desktop::Folders::support().getFullPathName() : folder) + "/Tessary/Shared/Product_Specific";
}
