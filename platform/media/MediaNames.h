// How files of movies and sounds may end, for juce::File::hasFileExtension. Their content tells what they are; a name only says where to
// look for it.
#pragma once

namespace media
{
    inline constexpr auto movieEndings = "mov;mp4;avi", soundEndings = "wav;aiff;aif;mp3;ogg;m4a";
}
