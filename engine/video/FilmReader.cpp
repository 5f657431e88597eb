/*
 * Unpacks a film from memory with the FFmpeg libraries. The constructor opens the container
 * through Read and Seek and picks one track of pictures and, if there is one, of sound. ReadAll
 * then sends each packet to its decoder, and Decode passes the frames on to TakePicture or
 * TakeSound, which convert them and hand them to the Film or its LiveClip. Both extend m_length,
 * so it becomes the end of the longer track.
 */
#include "engine/video/FilmReader.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <utility>

#include "engine/video/Film.h"

namespace engine {

namespace {

constexpr int soundRate = 48000, soundChannels = 2;
constexpr int slowestRate = 1000;
constexpr int largestSide = 4096, mostPixels = largestSide * largestSide;
constexpr double mostSound = 600;      // seconds that wait for a picture
constexpr double usualPicture = 0.04;  // seconds, where the film doesn't tell

// FFmpeg reports errors as negative numbers; zero and above are successes or counts and pass.
void Check(int result, const char* what) {
    if (result >= 0) return;
    char reason[AV_ERROR_MAX_STRING_SIZE] = {};
    av_strerror(result, reason, sizeof reason);
    throw std::runtime_error(std::string(what) + ": " + reason);
}

}  // namespace

void FilmReader::FreeAccess::operator()(AVIOContext* access) const {
    // The library may have replaced the buffer it was given, so the one it holds now is freed.
    // avio_context_free leaves it alone.
    av_freep(&access->buffer);
    avio_context_free(&access);
}

FilmReader::FilmReader(Film& film, const std::vector<uint8_t>& bytes)
    : m_film(film), m_bytes(bytes), m_frame(av_frame_alloc()) {
    constexpr int bufferSize = 1 << 16;
    av_log_set_level(AV_LOG_QUIET);  // what matters is thrown
    // The context keeps this as its argument for Read and Seek, so the reader must not be moved.
    m_access.reset(
        avio_alloc_context(static_cast<uint8_t*>(av_malloc(bufferSize)), bufferSize, 0, this, &Read, nullptr, &Seek));
    AVFormatContext* format = avformat_alloc_context();
    format->pb = m_access.get();
    // Films may come from a server, and some kinds are lists of files to be read, wherever they lie.
    format->format_whitelist = av_strdup("webm,mp4");
    // Frees what it was given when it fails.
    Check(avformat_open_input(&format, nullptr, nullptr, nullptr), "it is no film");
    m_format.reset(format);
    // The library wants one dictionary for each stream. They are freed before the result is
    // checked, because Check may throw.
    std::vector<AVDictionary*> limits(format->nb_streams);
    for (AVDictionary*& limit : limits) av_dict_set_int(&limit, "max_pixels", mostPixels, 0);
    const int found = avformat_find_stream_info(format, limits.data());
    for (AVDictionary*& limit : limits) av_dict_free(&limit);
    Check(found, "it can't be read");
    m_pictures = Open(AVMEDIA_TYPE_VIDEO);
    m_sounds = Open(AVMEDIA_TYPE_AUDIO);
    if (!m_pictures.codec) throw std::runtime_error("it has no pictures that can be shown");
    if (!m_sounds.codec) return;
    m_sound = std::make_shared<LiveClip>("film", soundRate, soundChannels);
    // Set before the first picture is added, so whoever sees the state Running also finds the
    // sound.
    m_film.SetSound(m_sound);
}

int FilmReader::Read(void* self, uint8_t* to, int size) {
    auto& reader = *static_cast<FilmReader*>(self);
    const int64_t left = static_cast<int64_t>(reader.m_bytes.size()) - reader.m_at;
    const int64_t count = std::min<int64_t>(size, left);
    // The end has to be told by its own code, not by 0. With 100 bytes left and 65536 asked for,
    // 100 are copied and the next call gets the end.
    if (count <= 0) return AVERROR_EOF;
    std::memcpy(to, reader.m_bytes.data() + reader.m_at, static_cast<size_t>(count));
    reader.m_at += count;
    return static_cast<int>(count);
}

int64_t FilmReader::Seek(void* self, int64_t offset, int from) {
    auto& reader = *static_cast<FilmReader*>(self);
    const auto size = static_cast<int64_t>(reader.m_bytes.size());
    // With this flag the library asks for the size and wants no move.
    if (from & AVSEEK_SIZE) return size;
    from &= ~AVSEEK_FORCE;
    // In 1000 bytes, offset -100 from the end leads to 900. The place just behind the last byte is
    // allowed, and a refused one leaves m_at as it was.
    const int64_t at = offset + (from == SEEK_CUR ? reader.m_at : from == SEEK_END ? size : 0);
    if (at < 0 || at > size) return -1;
    return reader.m_at = at;
}

FilmReader::Track FilmReader::Open(AVMediaType type) {
    const AVCodec* decoder = nullptr;
    const int index = av_find_best_stream(m_format.get(), type, -1, -1, &decoder, 0);
    // A missing track or decoder is no error here: the constructor insists on pictures but does
    // without sound.
    if (index < 0 || !decoder) return {};
    Track track{.index = index, .stream = m_format->streams[index]};
    track.codec.reset(avcodec_alloc_context3(decoder));
    Check(avcodec_parameters_to_context(track.codec.get(), track.stream->codecpar), "a track can't be read");
    track.codec->max_pixels = mostPixels;
    Check(avcodec_open2(track.codec.get(), decoder, nullptr), "a track can't be read");
    return track;
}

void FilmReader::ReadAll() {
    std::unique_ptr<AVPacket, Free<av_packet_free>> packet(av_packet_alloc());
    int result = 0;
    while ((result = av_read_frame(m_format.get(), packet.get())) >= 0) {
        for (Track* track : {&m_pictures, &m_sounds})
            if (track->codec && packet->stream_index == track->index && !Decode(*track, packet.get())) return;
        // Each packet's data has to be released before the next is read into it. On an early
        // return the pointer's deleter does it.
        av_packet_unref(packet.get());
    }
    if (result != AVERROR_EOF) Check(result, "it is damaged");
    // What the decoders still hold.
    for (Track* track : {&m_pictures, &m_sounds})
        if (track->codec && !Decode(*track, nullptr)) return;
}

bool FilmReader::Decode(Track& track, const AVPacket* packet) {
    Check(avcodec_send_packet(track.codec.get(), packet), "it is damaged");
    int result = 0;
    // A packet may yield no frame or several. All are fetched, so the decoder can take the next
    // packet. EAGAIN asks for more input and EOF means it is drained, so neither is a failure.
    while ((result = avcodec_receive_frame(track.codec.get(), m_frame.get())) >= 0) {
        if (&track == &m_sounds)
            TakeSound();
        else if (!TakePicture())
            return false;
    }
    if (result != AVERROR(EAGAIN) && result != AVERROR_EOF) Check(result, "it is damaged");
    return true;
}

bool FilmReader::TakePicture() {
    // This waits while the film has enough pictures, which holds back the whole reading, sound
    // included.
    auto empty = m_film.EmptyPicture();
    if (!empty) return false;
    const int width = m_frame->width, height = m_frame->height;
    if (width < 1 || height < 1 || width > largestSide || height > largestSide)
        throw std::runtime_error("its pictures are too large");
    // The call returns the old scaler if it still fits, or else frees it and makes another, so
    // ownership is given up first and taken back after.
    m_scaler.reset(sws_getCachedContext(m_scaler.release(), width, height, static_cast<AVPixelFormat>(m_frame->format),
                                        width, height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr));
    if (!m_scaler) throw std::runtime_error("its colours are of an unknown kind");
    // The scaler may write a little beyond the end of a row.
    const int row = width * 4, room = (row + 127) / 64 * 64;
    m_rows.resize(static_cast<size_t>(room) * static_cast<size_t>(height));
    uint8_t* const rows[] = {m_rows.data()};
    sws_scale(m_scaler.get(), m_frame->data, m_frame->linesize, 0, height, rows, &room);

    empty->width = width;
    empty->height = height;
    empty->pixels.resize(static_cast<size_t>(row) * static_cast<size_t>(height));
    // Copies the lowest row first, since the texture wants them upside down, and leaves out the
    // spare bytes.
    uint8_t* to = empty->pixels.data();
    for (int y = height - 1; y >= 0; --y, to += row)
        std::memcpy(to, &m_rows[static_cast<size_t>(y) * static_cast<size_t>(room)], static_cast<size_t>(row));

    const int64_t stamp = m_frame->best_effort_timestamp;
    const auto start =
        m_format->start_time == AV_NOPTS_VALUE ? 0.0 : static_cast<double>(m_format->start_time) / AV_TIME_BASE;
    // Stamp 3000 at a time base of 1/1000 in a film that starts at 1 s gives 2 s. A picture
    // without a stamp follows on all that was read so far.
    empty->time =
        stamp == AV_NOPTS_VALUE ? m_length : static_cast<double>(stamp) * av_q2d(m_pictures.stream->time_base) - start;
    const AVRational rate = m_pictures.stream->avg_frame_rate;
    // The picture's own duration counts too: at 25 a second, one from 2 s on ends at 2.04 s.
    m_length = std::max(m_length, empty->time + (rate.num > 0 ? av_q2d(av_inv_q(rate)) : usualPicture));
    m_film.Add(std::move(*empty));
    return true;
}

void FilmReader::TakeSound() {
    // A track may change its form on its way.
    const std::array form{m_frame->ch_layout.nb_channels, m_frame->format, m_frame->sample_rate};
    // The initial -1 matches no frame, so the first one makes the resampler.
    if (std::exchange(m_soundForm, form) != form) {
        // At 1000 a second each sample already becomes 48; a lower rate would swell the output
        // further.
        if (m_frame->sample_rate < slowestRate) throw std::runtime_error("its sound is too slow");
        AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
        SwrContext* resampler = nullptr;
        Check(swr_alloc_set_opts2(&resampler, &stereo, AV_SAMPLE_FMT_S16, soundRate, &m_frame->ch_layout,
                                  static_cast<AVSampleFormat>(m_frame->format), m_frame->sample_rate, 0, nullptr),
              "its sound is of an unknown kind");
        // Owned before swr_init, so it is freed if that fails.
        m_resampler.reset(resampler);
        Check(swr_init(resampler), "its sound is of an unknown kind");
    }
    // An upper bound that includes what the resampler holds back. The count that swr_convert
    // returns is what was really written.
    const int most = swr_get_out_samples(m_resampler.get(), m_frame->nb_samples);
    m_samples.resize(static_cast<size_t>(std::max(most, 0)) * soundChannels);
    auto* to = reinterpret_cast<uint8_t*>(m_samples.data());
    const int count = swr_convert(m_resampler.get(), &to, most, const_cast<const uint8_t**>(m_frame->extended_data),
                                  m_frame->nb_samples);
    Check(count, "its sound is damaged");
    m_sound->Add({m_samples.data(), static_cast<size_t>(count) * soundChannels});
    // Sound never waits for room as pictures do, so without this limit a film with hardly any
    // pictures could fill the memory.
    if (m_sound->Ahead() > mostSound) throw std::runtime_error("it has far more sound than pictures");
    m_heard += count;
    m_length = std::max(m_length, static_cast<double>(m_heard) / soundRate);
}

}  // namespace engine
