#pragma once

#include <functional>
#include <string>

#include "client/assets/bundle/ABCommon.h"
#include "engine/core/Routine.h"
#include "engine/io/Bytes.h"

namespace Orvex::inline AB {

/// Gets the bytes, or none without success.
using BytesDownloadHandler = std::function<void(bool sucess, engine::Bytes content)>;
/// From 0 to 1, once a frame.
using DownloadProgressHandler = std::function<void(float progress)>;

/// One address, fetched while the game goes on. Making a task starts it; the task itself may be gone before it ends:
///
///     TextDownLoadTask(url, [](bool sucess, const std::string& text) { ... });
class DownLoadTask {
public:
    /// True when the progress has stood still for longer than the time-out.
    bool IsTimeout(float curProgress);

protected:
    explicit DownLoadTask(std::string url);
    void Start(const std::string& address, BytesDownloadHandler finished, DownloadProgressHandler progress);

    std::string mUrl;
    float mDownLoadTimeOut = 30;  // seconds; 0: none
    float mLastProgress = 0;
    double mLastTime;  // real time of the last change

private:
    static engine::Routine Run(DownLoadTask task, std::string address, BytesDownloadHandler finished,
                               DownloadProgressHandler progress);
};

/// Past all caches, as text.
class TextDownLoadTask : public DownLoadTask {
public:
    TextDownLoadTask(std::string url, TextDownloadHandler callBack, DownloadProgressHandler progressCallBack = {});
};

class BundleDownLoadTask : public DownLoadTask {
public:
    BundleDownLoadTask(std::string url, BytesDownloadHandler finishCallBack, DownloadProgressHandler progress = {});
};

/// Waits as long as it takes.
class WWWDownloadTask : public DownLoadTask {
public:
    WWWDownloadTask(std::string url, BytesDownloadHandler callback);
};

}  // namespace Orvex::inline AB
