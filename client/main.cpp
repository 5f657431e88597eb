#include <cstdlib>
#include <iostream>

#include "client/core/Program.h"

int main(int argc, char** argv) {
    Orvex::Program::Options options;
    if (!options.Read({argv + 1, argv + argc})) {
        std::cerr << "usage: " << argv[0] << " " << Orvex::Program::Options::usage << "\n";
        return 2;
    }
    return Orvex::Program(options).Run() ? EXIT_SUCCESS : EXIT_FAILURE;
}
