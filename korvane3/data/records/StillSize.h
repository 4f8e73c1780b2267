// The size of a still is a part of its source's. Unless the user has arranged it on its canvas it has just the size of its picture.
#pragma once

class KvVideoItemSettings;

// Its picture is moved, turned, faded or cut, or doesn't fill its canvas as a whole.
bool isArranged (const KvVideoItemSettings&);

// The canvas becomes larger or smaller with all that stands on it.
void resizeStill (KvVideoItemSettings&, double partOfSource);
void showWholePicture (KvVideoItemSettings&, double partOfSource);     // whatever stood on the canvas

double getPartOfSource (const KvVideoItemSettings&);
