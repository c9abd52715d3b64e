#pragma once
#include <string>

/// The text that was copied last, here or in another program.
namespace Clipboard {
std::string read();
bool write(const std::string& text);
}  // namespace Clipboard
