// Batch lists up to version 13 keep design elements and editing elements as sliding transitions. These read them.
#pragma once

#include <korvane3/products/kit/PairedSounds.h>
#include <korvane3/products/kit/SettingsLayout.h>

namespace TransitionLayout
{
    inline constexpr int lastList = 13;

    // The record behind its type. It becomes one of `line`; the result is its track matte, or none for a record that can't be read.
    std::optional<KvVideoProductData::SourceFile> readRecord (RecordReader&, RecordInCategory&, PairedSounds&, ProductTypes line);

    extern const SettingsLayout settings;    // takes the first of the layers and sounds; only read
}
