// The leak checker of sanitized builds calls these functions. It doesn't report what these libraries never free.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:swrast_dri\n"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
