// What the software rasteriser of the picture tests keeps until the process ends is none of ours.
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so"; }
