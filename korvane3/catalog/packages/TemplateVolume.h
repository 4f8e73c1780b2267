// A template package is a volume of its line: it has a row among the volumes, and two documents in the catalog folder.
#pragma once

struct ContentInstall;

// Inside the calling thread's transaction; false when a statement failed or a document can't be written.
bool recordTemplateVolume (const ContentInstall&);
