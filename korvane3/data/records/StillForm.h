// Not every still comes with the document that it was made from.
#pragma once

class KvOutputSettings;
class KvProductData;

// After the settings of another one: what can't be copied is written as a picture.
void renderWhatThereIs (const KvProductData&, KvOutputSettings&);
