#include <makeskin/Easel.h>

void drawPicture (const Easel& easel, const Part& part)
{
}
