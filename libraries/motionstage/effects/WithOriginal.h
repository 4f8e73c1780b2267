// The variant of an effect that design products use: the same, with the picture as it was laid over the result in part.
#pragma once

#include <motionstage/effects/Effect.h>

template <typename Kind>
class WithOriginal : public Kind
{
public:
    void Reset() override       { Effect::Reset(); }

    void render (Canvas& canvas, const FrameContext& frame) override
    {
        Effect::compositeWithOriginal (canvas, original.number (frame), [&] { Kind::render (canvas, frame); });
    }

protected:
    explicit WithOriginal (const Effect::Names& names) : Kind (names) {}
    bool showsOriginal() const  { return original.value.x != 0; }

private:
    Attribute& original = Effect::percentage ("Blend With Original", 0);
};
