#include <rewindkeeper/MainApplication.h>
#include <kit/HelperProgram.h>

int main (int argc, char** argv)
{
    return HelperProgram { .program = desktop::Program::rollBack, .name = "Korvane 3 Roll back", .job = MainApplication::carryOut,
                           .statusWhenRunning = 1 }.main (argc, argv);    // a backup that was asked for isn't made
}
