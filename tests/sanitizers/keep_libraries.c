// Under a sanitizer no library is ever unloaded. What the drawing driver keeps in its own variables would
// count as leaked once it is gone, and neither reports nor suppressions could name its code.
int dlclose(void* library) {
    (void)library;
    return 0;
}
