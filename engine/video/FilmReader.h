#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <array>
#include <memory>
#include <vector>

#include "engine/audio/LiveClip.h"

namespace engine {

class Film;

/// Unpacks a film's bytes. All that is wrong with them throws std::runtime_error.
class FilmReader {
public:
    /// The bytes have to live as long.
    FilmReader(Film& film, const std::vector<uint8_t>& bytes);
    /// Returns early when nobody wants the film any more.
    void ReadAll();
    /// Seconds, of all that was read.
    double Length() const { return m_length; }

private:
    template <auto free>
    struct Free {
        template <class T>
        void operator()(T* object) const {
            free(&object);
        }
    };
    struct FreeFormat {
        void operator()(AVFormatContext* format) const { avformat_close_input(&format); }
    };
    struct FreeAccess {
        void operator()(AVIOContext* access) const;
    };
    struct FreeScaler {
        void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
    };
    struct Track {
        int index = -1;  // none
        std::unique_ptr<AVCodecContext, Free<avcodec_free_context>> codec;
        AVStream* stream = nullptr;
    };

    static int Read(void* self, uint8_t* to, int size);
    static int64_t Seek(void* self, int64_t offset, int from);

    Track Open(AVMediaType type);
    /// False when nobody wants the film any more.
    bool Decode(Track& track, const AVPacket* packet);
    bool TakePicture();
    void TakeSound();

    Film& m_film;
    const std::vector<uint8_t>& m_bytes;
    int64_t m_at = 0;
    std::unique_ptr<AVIOContext, FreeAccess> m_access;
    std::unique_ptr<AVFormatContext, FreeFormat> m_format;
    Track m_pictures, m_sounds;
    std::unique_ptr<AVFrame, Free<av_frame_free>> m_frame;
    std::unique_ptr<SwsContext, FreeScaler> m_scaler;
    std::array<int, 3> m_soundForm{-1};  // channels, kind of samples and rate, for which the resampler is made
    std::unique_ptr<SwrContext, Free<swr_free>> m_resampler;
    std::vector<uint8_t> m_rows;  // of a picture, the upper one first
    std::vector<int16_t> m_samples;
    std::shared_ptr<LiveClip> m_sound;
    int64_t m_heard = 0;  // samples of each channel
    double m_length = 0;
};

}  // namespace engine
