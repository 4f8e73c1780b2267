// A list of 50,000 items is some 30 MB of small objects. Touching new memory page by page takes longer than filling them in, so the
// program's heap lies in the system's big pages.
#pragma once

void useBigPagesForObjects();    // once, before much is allocated; message thread
