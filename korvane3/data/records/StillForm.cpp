/*
 * Turns a wish for a copied document into the picture when the item's record can't offer that kind
 * of document.
 */
#include <korvane3/data/records/StillForm.h>
#include <korvane3/data/records/KvOutputSettings.h>
#include <korvane3/data/records/KvProductData.h>
#include <korvane3/data/records/StillValues.h>

void renderWhatThereIs (const KvProductData& data, KvOutputSettings& settings)
{
    const auto* originals = dynamic_cast<const StillOriginals*> (&data);
    auto* output = dynamic_cast<StillOutputValues*> (&settings);

    // The bit kRenderUndecided survives: 1 | 8 on a record with only a ".psd" becomes 1 | 2. The
    // catalog is asked last, when a copy is really wanted.
    if (originals != nullptr && output != nullptr && output->getWhatToRender() != kRenderPicture
         && output->getWhatToRender() != originals->findOriginal())
        output->renderType = kRenderPicture | (output->renderType & kRenderUndecided);
}
