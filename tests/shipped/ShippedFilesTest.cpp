#include <kit/ProductTypes.h>
#include <platform/desktop/Folders.h>
#include <testkit/TestKit.h>

using juce::File;

static File shared()    { return desktop::Folders::resources().getChildFile ("Shared"); }

TEST (ShippedFiles, EachProductLineHasItsTerms)
{
    for (const auto type : ProductNames::all())
    {
        const auto name = ProductNames::getProductNameOnProductType (type);
        const auto folder = ProductNames::getProductSpecificFolderNameOnProduct (name);

        if (folder.isNotEmpty() && type != kMyLists)
            EXPECT_TRUE (shared().getChildFile ("Product_Specific/" + folder + "/License/EULA.txt").existsAsFile()) << folder;
    }
}
