// What libraries never free: read by the leak checker of sanitized builds, and by nobody else.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:swrast_dri\n"; }
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
