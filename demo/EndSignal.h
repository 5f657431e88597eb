#pragma once

#include <csignal>

namespace demo {

/// Lets a server's program run until it is asked to end. Make it before any thread: they inherit that the signals are
/// taken here alone.
class EndSignal {
public:
    EndSignal() {
        sigemptyset(&m_signals);
        sigaddset(&m_signals, SIGINT);
        sigaddset(&m_signals, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &m_signals, nullptr);
    }
    void Wait() const {
        int signal = 0;
        sigwait(&m_signals, &signal);
    }

private:
    sigset_t m_signals;
};

}  // namespace demo
