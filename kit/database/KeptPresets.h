// A copy of the user's own presets beside the catalog, so that a catalog that is made anew gets them back. Any thread.
#pragma once

namespace KeptPresets
{
    bool isCatalogNew();    // it lacks the presets that come with the program, which it gets together with the user's
    void save();            // as the catalog has them now; the copy stays as it is when the catalog can't be read. An earlier catalog that
                            // has been put in the place of the last one gets those that it lacks
    bool restore();         // those that the catalog lacks. False: it can't be written
}
