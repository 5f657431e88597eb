/*
 * Unpacks a clip on a thread of its own and passes the pictures to the player through a queue
 * under m_lock. The thread gets a picture from EmptyPicture, which blocks while enough are
 * waiting, fills it and hands it to Add. The player takes what is due and gives it back, so its
 * memory goes round.
 */
#include "engine/video/Film.h"

#include <algorithm>

#include "engine/video/FilmReader.h"

namespace engine {

namespace {

constexpr size_t usualPictures = 8, mostPictures = 48;  // ahead of what is seen
constexpr size_t mostBytes = size_t{512} << 20;         // of pictures, when more than the usual ones wait
constexpr double enoughSound = 0.25;                    // seconds

}  // namespace

// m_thread is declared last, so all that Run touches is made before the thread starts.
Film::Film(AssetPtr<VideoClip> clip) : m_clip(std::move(clip)), m_thread([this] { Run(); }) {}

Film::~Film() {
    {
        std::lock_guard guard(m_lock);
        m_isWanted = false;
    }
    m_wake.notify_all();
    // The thread uses the other members, so it has to end before they are destroyed. It notices
    // the cleared flag when it next asks for an empty picture.
    m_thread.join();
}

void Film::Run() {
    // An exception that left the thread would end the whole program, so it becomes a state and a
    // text instead.
    try {
        FilmReader reader(*this, m_clip->bytes);
        reader.ReadAll();
        End(State::Read, reader.Length());
    } catch (const std::exception& problem) {
        End(State::Damaged, 0, problem.what());
    }
}

Film::State Film::GetState() const {
    std::lock_guard guard(m_lock);
    return m_state;
}

std::string Film::Problem() const {
    std::lock_guard guard(m_lock);
    return m_problem;
}

AssetPtr<LiveClip> Film::Sound() const {
    std::lock_guard guard(m_lock);
    return m_sound;
}

std::optional<FilmPicture> Film::TakePicture(double time) {
    std::optional<FilmPicture> due;
    {
        std::lock_guard guard(m_lock);
        // Passes over pictures that are already outdated: with 0.00, 0.04 and 0.08 waiting, time
        // 0.05 returns 0.04, recycles 0.00 and leaves 0.08.
        while (!m_pictures.empty() && m_pictures.front().time <= time) {
            if (due) m_empty.push_back(std::move(*due));
            due = std::move(m_pictures.front());
            m_pictures.pop_front();
        }
    }
    if (due) m_wake.notify_all();
    return due;
}

void Film::GiveBack(FilmPicture picture) {
    std::lock_guard guard(m_lock);
    m_empty.push_back(std::move(picture));
}

bool Film::IsOver(double time) const {
    std::lock_guard guard(m_lock);
    return m_state == State::Read && m_pictures.empty() && time >= m_length;
}

// The caller holds m_lock; taking it again here would lock up.
bool Film::HasRoom() const {
    if (m_pictures.size() < usualPictures) return true;
    // The sound is the clock: without it the pictures that are waiting would never be due.
    const bool lacksSound = m_sound && m_sound->Ahead() < enoughSound;
    // Pictures of 1920 x 1080 take 8294400 bytes, so 64 would fit and the limit of 48 counts; at
    // 3840 x 2160 it is 16. The queue isn't empty here, so back() is valid.
    return lacksSound && m_pictures.size() < std::min(mostPictures, mostBytes / m_pictures.back().pixels.size());
}

std::optional<FilmPicture> Film::EmptyPicture() {
    std::unique_lock guard(m_lock);
    // Nobody tells when sound was heard.
    while (m_isWanted && !HasRoom()) m_wake.wait_for(guard, std::chrono::milliseconds(20));
    if (!m_isWanted) return std::nullopt;
    if (m_empty.empty()) return FilmPicture{};
    FilmPicture picture = std::move(m_empty.back());
    m_empty.pop_back();
    return picture;
}

void Film::Add(FilmPicture picture) {
    std::lock_guard guard(m_lock);
    m_pictures.push_back(std::move(picture));
    m_state = State::Running;
}

void Film::SetSound(AssetPtr<LiveClip> sound) {
    std::lock_guard guard(m_lock);
    m_sound = std::move(sound);
}

void Film::End(State state, double length, std::string problem) {
    // All is set under one lock, so whoever sees the final state also finds its length and
    // problem.
    std::lock_guard guard(m_lock);
    if (m_sound) m_sound->Finish();
    m_state = state;
    m_length = length;
    m_problem = std::move(problem);
}

}  // namespace engine
