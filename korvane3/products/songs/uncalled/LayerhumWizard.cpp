/*
 * Runs the common audio wizard for a song, adding two choices from its output settings: split or
 * merged tracks, and normalization.
 */
#include <korvane3/products/songs/uncalled/LayerhumWizard.h>
#include <korvane3/products/kit/AudioWizard.h>
#include <korvane3/products/songs/SongSettings.h>

void runLayerhumWizard (KvBatchItemDS& item)
{
    // Throws std::bad_cast if the item has output settings of another type.
    auto& output = dynamic_cast<KvLayerhumOutputSettings&> (*item.outputSettings);
    runAudioWizardWith (item, { { "Track Option", "Merge", "Split", output.splitIntoTracks },
                                { "Normalization", "false", "true", output.shouldBeNormalized } });
}
