#pragma once

#include <unistd.h>

#include <atomic>
#include <string>

#include "engine/io/Files.h"

/// A folder of the test's own, made by whoever writes into it and gone with this object.
class TestFolder {
public:
    TestFolder() {
        static std::atomic<int> next = 0;
        const char* base = getenv("TMPDIR");
        m_path = std::string(base ? base : "/tmp") + "/engine-test-" + std::to_string(getpid()) + "-" +
                 std::to_string(next++);
    }
    ~TestFolder() { engine::files::Delete(m_path); }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;

    const std::string& Path() const { return m_path; }
    std::string Path(const std::string& file) const { return m_path + "/" + file; }

private:
    std::string m_path;
};
