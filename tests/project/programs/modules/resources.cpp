// A module that carries an archive in its resources.
extern "C" __attribute__((visibility("default"))) int answer() {
  return 42;
}
