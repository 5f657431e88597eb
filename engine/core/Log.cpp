/*
 * Prints log lines to the standard error output and passes them to listeners. A line of the main
 * thread is delivered within Write, one of another thread waits in the inbox until Flush delivers
 * it the same way. The listeners and the reporting flag have no lock, so adding, removing and
 * flushing belong on the main thread.
 */
#include "engine/core/Log.h"

#include <atomic>
#include <cstdio>
#include <map>
#include <thread>

#include "engine/core/Inbox.h"

namespace engine::log {

namespace {

struct Line {
    Kind kind;
    std::string text, stack;
};

struct State {
    Inbox<Line> lines{4096};  // of other threads
    std::map<int, Listener> listeners;
    int nextListener = 1;
    bool reporting = false;
    std::atomic<bool> console = true;
    // Until SetMainThread is called, the thread that first uses the log counts as the main one.
    std::atomic<std::thread::id> mainThread = std::this_thread::get_id();
};

State& Shared() {
    static State& state = *new State;  // threads and statics may log to the very end
    return state;
}

const char* Prefix(Kind kind) {
    switch (kind) {
        case Kind::Warning:
            return "warning: ";
        case Kind::Log:
            return "";
        default:
            return "error: ";
    }
}

void Print(const Line& line) {
    if (!Shared().console) return;
    std::string out = Prefix(line.kind) + line.text + "\n";
    if (!line.stack.empty()) out += line.stack + "\n";
    std::fwrite(out.data(), 1, out.size(), stderr);
}

void Deliver(const Line& line) {
    State& state = Shared();
    Print(line);
    if (state.reporting) return;
    state.reporting = true;
    // One removed during the loop still gets this line, one added gets the next.
    auto listeners = state.listeners;  // a listener may add or remove listeners
    for (auto& [number, listener] : listeners) {
        try {
            listener(line.kind, line.text, line.stack);
        } catch (const std::exception& e) {
            Print({Kind::Exception, std::string("A log listener failed: ") + e.what(), ""});
        }
    }
    state.reporting = false;
}

}  // namespace

void Write(Kind kind, std::string_view text, std::string_view stack) {
    State& state = Shared();
    // Copied, since a waiting line may outlive the caller's text.
    Line line{kind, std::string(text), std::string(stack)};
    if (std::this_thread::get_id() == state.mainThread.load()) return Deliver(line);
    state.lines.Put(std::move(line));
}

void Info(std::string_view text) { Write(Kind::Log, text); }
void Warning(std::string_view text) { Write(Kind::Warning, text); }
void Error(std::string_view text) { Write(Kind::Error, text); }

int AddListener(Listener listener) {
    State& state = Shared();
    state.listeners[state.nextListener] = std::move(listener);
    return state.nextListener++;
}

void RemoveListener(int number) { Shared().listeners.erase(number); }
void SetConsole(bool on) { Shared().console = on; }
void SetMainThread() { Shared().mainThread = std::this_thread::get_id(); }

void Flush() {
    State& state = Shared();
    // The inbox is unlocked again before the listeners run, so other threads can go on writing.
    for (const Line& line : state.lines.TakeAll()) Deliver(line);
    // If other threads write 4100 lines between two flushes, the first 4096 come out and this
    // reports 4.
    if (size_t dropped = state.lines.TakeDropped())
        Deliver({Kind::Warning, std::to_string(dropped) + " lines of other threads were dropped", ""});
}

}  // namespace engine::log
