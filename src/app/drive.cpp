#include <iostream>

#include "base/trace.h"
#include "localserver/driver.h"

/// Runs commands from standard input, one per line. Ends with status 1 at the first command that fails.
int main() try {
  traceFaults();
  Driver driver;
  for (std::string line; std::getline(std::cin, line);) std::cout << driver.run(line) << std::flush;
} catch (const std::exception& e) {
  std::cerr << e.what() << '\n';
  return 1;
}
