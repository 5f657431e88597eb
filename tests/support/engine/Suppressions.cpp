// What the sanitizers find in libraries. The software rasteriser of the picture tests keeps a little until the process
// ends, and passes frames between its threads by means that the thread sanitizer can't see. The C library reads the
// time zone under a lock that it doesn't know either. The sound library mixes on a thread of its own.
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so"; }
extern "C" const char* __tsan_default_suppressions() {
    return "race:swrast_dri.so\nrace:tzset_internal\ncalled_from_lib:libopenal.so.1\n";
}
