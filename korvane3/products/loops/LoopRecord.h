// What the records of filmed loops share.
#pragma once

#include <korvane3/products/kit/LineRecord.h>

// Gives filmed loops their shared resolutions, a pixel aspect of 0.9 at a height of 480 and the
// base's at other heights, and a stored order with the category after the movie fields.
class LoopRecord : public RecordInCategory
{
public:
    using RecordInCategory::RecordInCategory;

    std::span<const Resolution> resolutions() const override    { return filmResolutions; }
    double getPixelAspect() const override                      { return height == 480 ? 0.9 : RecordInCategory::getPixelAspect(); }

    template <typename Self, typename Archive>
    static void fields (Self& record, Archive& archive)
    {
        movieFields (record, archive);
        archive.above (9, [&] { archive (record.categoryId); });
    }
};
