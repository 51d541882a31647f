#include "platform/Foundation/CrashReport.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "platform/Runtime/NSException.h"

static void printFunction(void* address) {
  Dl_info info{};
  if (!dladdr(address, &info) || !info.dli_sname)
    return void(fprintf(stderr, "    %p in %s\n", address, info.dli_fname ? info.dli_fname : "?"));
  auto readable = abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, nullptr);
  fprintf(stderr, "    %s\n", readable ? readable : info.dli_sname);
}

static void reportSignal(int signal) {
  alarm(5);  // ends the program if printing gets stuck: it needs the heap, which may be locked or damaged
  fprintf(stderr, "*** The program has crashed: %s, in\n", strsignal(signal));
  void* addresses[50];
  int count = backtrace(addresses, int(std::size(addresses)));
  for (int i = 2; i < count; ++i) printFunction(addresses[i]);  // skips this function and the system's call of it
  raise(signal);
}

// Reports an uncaught exception. The stack still contains the functions that threw it, so `abort` prints them through
// `reportSignal`.
[[noreturn]] static void reportException() {
  try {
    if (auto thrown = std::current_exception()) std::rethrow_exception(thrown);
  } catch (const NSException& e) {
    fprintf(stderr, "*** Uncaught exception %s: %s\n", e.name.c_str(), e.reason.c_str());
  } catch (const std::exception& e) {
    fprintf(stderr, "*** Uncaught exception: %s\n", e.what());
  } catch (...) {
  }
  abort();
}

void reportCrashes() {
  static char memory[1 << 16];  // a stack for the signal handler, because the normal one may have overflowed
  stack_t alternative{};
  alternative.ss_sp = memory;
  alternative.ss_size = sizeof memory;
  sigaltstack(&alternative, nullptr);

  struct sigaction action {};
  action.sa_handler = reportSignal;
  action.sa_flags = int(SA_ONSTACK | SA_RESETHAND | SA_NODEFER);
  for (int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
  std::set_terminate(reportException);
}
