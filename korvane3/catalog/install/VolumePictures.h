// Pictures of volumes that are shown while they are installed. They come with the disc, and may be missing. Any thread.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

juce::Image getBanner (const ProductDetail&);                                          // upright, beside the choices
void drawBanner (juce::Graphics&, const juce::Image&, int pageHeight);                 // at the left of a page; may be null
juce::Image getThumbnail (const ProductDetail& volumeOfCollection);                    // never missing
juce::Image getPoster (const MyProductData&, const juce::File& previewsOnDisc);        // while its files are copied
