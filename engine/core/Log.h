#pragma once

#include <functional>
#include <string>
#include <string_view>

/// The console. Any thread may write; lines of other threads keep their level and come out at the next frame.
namespace engine::log {

enum class Kind { Error, Assert, Warning, Log, Exception };

void Info(std::string_view text);
void Warning(std::string_view text);
void Error(std::string_view text);
void Write(Kind kind, std::string_view text, std::string_view stack = {});

/// Called on the main thread for every line, after it is printed. A line written inside a listener is printed, but not
/// reported to the listeners again.
using Listener = std::function<void(Kind kind, const std::string& condition, const std::string& stack)>;
/// Returns a number for RemoveListener.
int AddListener(Listener listener);
void RemoveListener(int number);

/// Whether lines reach the standard error output; listeners get them all the same.
void SetConsole(bool on);
/// The calling thread becomes the main thread, whose lines are printed at once.
void SetMainThread();
/// Prints and reports what other threads have written. The frame calls it.
void Flush();

}  // namespace engine::log
