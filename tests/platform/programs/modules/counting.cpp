// Counts its starts and tells its end.

#define EXPORTED extern "C" [[gnu::visibility("default")]]

static int starts;
// Points to a counter of the caller, which must outlive the module's end, as that is when it is
// written.
static int* ends;

EXPORTED int module_entry(void*, int reason) {
  if (reason == 1) ++starts;
  if (reason == 0 && ends) ++*ends;
  return 1;
}

EXPORTED int start_count() {
  return starts;
}
EXPORTED void tell_end(int* counter) {
  ends = counter;
}
EXPORTED const char* name() {
  return "counting";
}
EXPORTED int ordinal_300() {
  return 300;
}
