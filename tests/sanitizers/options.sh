# The options of the sanitizers, for ./check. To start a test program by hand, read them first, from the top folder:
# `. tests/sanitizers/options.sh`. Options that are set already win.

# The leak search crashes on what it believes to be the thread-local memory of a library that was loaded late.
export ASAN_OPTIONS="intercept_tls_get_addr=0:${ASAN_OPTIONS:-}"
export UBSAN_OPTIONS="halt_on_error=1:print_stacktrace=1:${UBSAN_OPTIONS:-}"
# A test's forked processes start threads.
export TSAN_OPTIONS="die_after_fork=0:suppressions='$PWD/tests/sanitizers/thread.supp':${TSAN_OPTIONS:-}"
