/*
 * Plays a film in step with its sound. Play starts a Film, whose thread unpacks the clip, and each
 * FrameStep looks at its state, moves the time on, shows the picture that is due and checks for
 * the end. Damage, the end and a long halt all go through Leave, which stops the film before it
 * calls the listeners.
 */
#include "engine/video/VideoPlayer.h"

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/resource/Resources.h"
#include "engine/video/Film.h"

namespace engine {

namespace {

constexpr float longestHalt = 5;  // seconds; whoever waits for the end must not wait for ever

}  // namespace

// Defined here because the unique_ptr to Film needs the complete type, which the header only
// declares.
VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::OnEnabled() {
    if (playOnStart && clip) Play();
}

void VideoPlayer::Play() {
    Stop();
    m_picture = nullptr;
    m_time = 0;
    m_halted = 0;
    // Without a clip an empty one is played: the reader fails on it, and a later FrameStep reports
    // that like any damaged film.
    m_film = std::make_unique<Film>(clip ? clip : std::make_shared<VideoClip>("none", std::vector<uint8_t>()));
}

void VideoPlayer::Stop() {
    if (m_sound) m_sound->Stop();
    // Destroying the film waits for its thread to finish.
    m_film.reset();
}

void VideoPlayer::FrameStep() {
    if (!m_film || m_isPaused) return;
    const Film::State state = m_film->GetState();
    const double before = m_time;
    auto fail = [this](const std::string& problem) {
        log::Error("The film " + (clip ? clip->name : std::string("without a clip")) + problem);
        Leave(onError);
    };
    if (state == Film::State::Damaged) return fail(" can't be played: " + m_film->Problem());
    if (state != Film::State::Opening) Advance();
    // Asked after Advance, so the last picture was shown before. Nothing may follow Leave here,
    // since a listener may have begun another film.
    if (m_film->IsOver(m_time)) return Leave(onEnd);
    // Any progress starts the count anew. Time also stands still while the film is opening, so one
    // that never opens is given up too.
    m_halted = m_time > before ? 0 : m_halted + World::Current().time.unscaledDelta;
    if (m_halted >= longestHalt) fail(" stands still at " + std::to_string(m_time) + " s");
}

void VideoPlayer::Advance() {
    // Each film with sound makes a LiveClip of its own, so another clip means another film, and
    // the source is started again.
    if (auto sound = m_film->Sound(); sound && (!m_sound || m_sound->clip != sound)) {
        m_sound = Owner().GetOrAdd<AudioSource>();
        m_sound->playOnStart = false;
        m_sound->clip = sound;
        m_sound->Play();
    }
    // What is heard sets the pace.
    const bool isHeard = m_sound && m_sound->IsPlaying();
    if (isHeard) m_sound->volume = volume;
    // Never runs backwards: at 3.2 s, a sound that reports 3.1 leaves it at 3.2. Without sound,
    // real time is added.
    m_time = isHeard ? std::max(m_time, m_sound->Place())
                     : m_time + static_cast<double>(World::Current().time.unscaledDelta);
    if (auto picture = m_film->TakePicture(m_time)) {
        Show(*picture);
        m_film->GiveBack(std::move(*picture));
    }
}

void VideoPlayer::Show(const FilmPicture& picture) {
    const int width = picture.width, height = picture.height;
    // Play drops the texture and a change of size replaces it; otherwise the same one is painted
    // over.
    if (!m_picture || m_picture->Width() != width || m_picture->Height() != height)
        m_picture = Texture::MakeSheet(clip ? clip->name : "film", width, height);
    m_picture->Update(0, 0, width, height, picture.pixels);
}

void VideoPlayer::Leave(const Listeners<void()>& calls) {
    Stop();
    calls();
}

void VideoClip::Describe(TypeBuilder<VideoClip>& type) { type.Name("VideoClip"); }

void VideoPlayer::Describe(TypeBuilder<VideoPlayer>& type) {
    type.Field<&VideoPlayer::clip>()
        .Field<&VideoPlayer::volume>()
        .Field<&VideoPlayer::playOnStart>()
        .Method<&VideoPlayer::Play>()
        .Method<&VideoPlayer::Stop>()
        .Property<&VideoPlayer::IsPlaying>("isPlaying")
        .Property<&VideoPlayer::Time>("time")
        .Property<&VideoPlayer::Picture>("picture")
        .Property<&VideoPlayer::EndCalls>("onEnd")
        .Property<&VideoPlayer::ErrorCalls>("onError");
}

void RegisterVideoTypes() {
    RegisterTypes<VideoClip, VideoPlayer>();
    // The types can be known without a world, but the decoders belong to its Resources.
    if (!World::Exists()) return;
    Resources& resources = World::Current().Module<Resources>();
    for (const char* extension : {".webm", ".mp4"})
        resources.AddDecoder<VideoClip>(extension, [](const std::string& file, Bytes bytes, AssetSource&) {
            // The name loses its extension: "Movies/Opening.webm" becomes "Movies/Opening". The
            // bytes stay packed until the clip is played.
            return DecodedFile{std::make_shared<VideoClip>(file.substr(0, file.rfind('.')), std::move(bytes)), {}};
        });
    resources.AddKind<VideoClip>({".webm", ".mp4"}, [](const AssetFile& file) { return file.Decoded<VideoClip>(); });
}

}  // namespace engine
