// The leak checker of sanitized builds calls these functions. The first one names the libraries whose leaks
// aren't reported.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:swrast_dri\n"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
