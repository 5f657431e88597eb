#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "engine/audio/LiveClip.h"
#include "engine/video/VideoPlayer.h"

/// For the sources of this folder.
namespace engine {

struct FilmPicture {
    double time = 0;  // from which on it is seen, seconds since the film began
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;  // as a texture takes them
};

/// One run through a clip: a thread unpacks it somewhat ahead of what is seen.
class Film {
public:
    enum class State { Opening, Running, Read, Damaged };

    explicit Film(AssetPtr<VideoClip> clip);
    ~Film();

    State GetState() const;
    /// Why it is damaged.
    std::string Problem() const;
    /// The latest picture that is due by then, if it is a new one. Give it back, so that its memory is used again.
    std::optional<FilmPicture> TakePicture(double time);
    void GiveBack(FilmPicture picture);
    /// Nothing new is to be seen or heard from then on.
    bool IsOver(double time) const;
    /// From `Running` on; none for a silent film.
    AssetPtr<LiveClip> Sound() const;

private:
    friend class FilmReader;

    void Run();

    // For the thread. None once nobody wants the film any more.
    std::optional<FilmPicture> EmptyPicture();
    void Add(FilmPicture picture);
    bool HasRoom() const;
    void SetSound(AssetPtr<LiveClip> sound);
    void End(State state, double length, std::string problem = {});

    const AssetPtr<VideoClip> m_clip;

    mutable std::mutex m_lock;
    std::condition_variable m_wake;
    // Guarded by m_lock.
    State m_state = State::Opening;
    std::string m_problem;
    double m_length = 0;  // seconds; once it is read
    std::deque<FilmPicture> m_pictures;
    std::vector<FilmPicture> m_empty;
    AssetPtr<LiveClip> m_sound;
    bool m_isWanted = true;

    std::thread m_thread;
};

}  // namespace engine
