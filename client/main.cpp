/*
 * Reads the options, runs the program with them and turns the outcome into the exit status.
 */
#include <unistd.h>

#include <cstdlib>
#include <iostream>

#include "client/start/Program.h"

int main(int argc, char** argv) {
    Orvex::Program::Options options;
    if (!options.Read({argv + 1, argv + argc})) {
        std::cerr << "usage: " << argv[0] << " " << Orvex::Program::Options::usage << "\n";
        return 2;
    }
    Orvex::Program program(options);
    bool done = program.Run();
    // execv returns only when it fails, and the status below then still tells how the run went.
    if (program.Restarts()) execv("/proc/self/exe", argv);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
