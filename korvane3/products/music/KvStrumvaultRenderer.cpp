/*
 * Finds the source of a music track and has it converted: the sound file on its disc if the
 * volume's source type is "wav", otherwise the audio CD.
 */
#include <korvane3/products/music/KvStrumvaultRenderer.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/products/music/Strumvault.h>

bool KvStrumvaultRenderer::isOnAudioCd (const KvProductData& track)
{
    // An empty type counts as an audio CD too, as would "WAV" in capitals.
    return KorvaneDB::getSourceFileTypeOnVolumeAndVersion (track.volumeName, track.volumeVersion) != "wav";
}

bool KvStrumvaultRenderer::renderSound (KvBatchItemDS& item, const KvAudioItemSettings& settings)
{
    const auto* track = dynamic_cast<const KvStrumvaultProductData*> (item.productData.get());

    if (track == nullptr)
        return fail (renderingFailed);

    return isOnAudioCd (*track) ? convertFromCd (item, *track, settings)
                                : convert (findSource (track->contentFolder + "/" + track->getItemID() + ".wav"), item, settings, sourceRate);
}
