/*
 * Finds the product line whose name equals a document's product id, whatever the case.
 */
#include <korvane3/catalog/import/CatalogDocument.h>

ProductTypes lineOfDocument (const juce::String& productId)
{
    for (const auto type : ProductNames::all())
        if (ProductNames::getProductNameOnProductType (type).equalsIgnoreCase (productId))
            return type;

    return kNoProductType;
}
