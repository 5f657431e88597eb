/*
 * Runs each download as a routine that looks at the request once a frame until it is done or its
 * progress has stood still too long. The constructors of the derived classes start it, and the
 * routine works on its own copy of the task. The handler for the end is called once, with empty
 * bytes on failure.
 */
#include "client/assets/update/DownLoadTask.h"

#include <algorithm>

#include "client/core/LogMgr.h"
#include "client/core/MonoHelper.h"
#include "engine/io/Http.h"
#include "engine/math/Random.h"

namespace Orvex::inline AB {

DownLoadTask::DownLoadTask(std::string url) : mUrl(std::move(url)), mLastTime(engine::RealNow()) {
    std::replace(mUrl.begin(), mUrl.end(), '\\', '/');
}

// Any change of progress restarts the clock, so a slow download may take far longer than the limit
// as long as it moves.
bool DownLoadTask::IsTimeout(float curProgress) {
    if (curProgress != mLastProgress) {
        mLastProgress = curProgress;
        mLastTime = engine::RealNow();
    }
    return mDownLoadTimeOut > 0 && engine::RealNow() - mLastTime > static_cast<double>(mDownLoadTimeOut);
}

// The task is copied here, so its settings must be final before this call; later changes to the
// object don't reach the routine.
void DownLoadTask::Start(const std::string& address, BytesDownloadHandler finished, DownloadProgressHandler progress) {
    MonoHelper::Instance()->StartRoutine(Run(*this, address, std::move(finished), std::move(progress)));
}

engine::Routine DownLoadTask::Run(DownLoadTask task, std::string address, BytesDownloadHandler finished,
                                  DownloadProgressHandler progress) {
    // The task watches for itself whether bytes still come.
    auto load = engine::StartHttp({.url = address, .stallTimeout = 0});
    // The loop ends without a last report, so progress handlers can't count on seeing 1; the
    // finish handler marks the end.
    while (!load->IsDone()) {
        if (progress) progress(load->Progress());
        if (task.IsTimeout(load->Progress())) {
            LogMgr::ErrorLog(task.mUrl + ":download timeout!!!");
            break;
        }
        co_await engine::NextFrame();
    }
    // After a time-out the request isn't done, which makes this false without asking for its
    // result.
    bool success = load->IsDone() && load->Result();
    if (!success) {
        LogMgr::ErrorLog(task.mUrl + ":download fail!!!");
        LogMgr::ErrorLog("error info:" + load->Result().error);
    }
    if (finished) finished(success, success ? load->Result().bytes : engine::Bytes());
}

TextDownLoadTask::TextDownLoadTask(std::string url, TextDownloadHandler callBack,
                                   DownloadProgressHandler progressCallBack)
    : DownLoadTask(std::move(url)) {
    auto asText = [callBack = std::move(callBack)](bool sucess, engine::Bytes content) {
        if (callBack) callBack(sucess, std::string(engine::AsText(content)));
    };
    // The random number makes the address differ from earlier ones, so a cache finds no match. The
    // url must not have a query of its own, as a "?" is added. Log lines show mUrl without the
    // number.
    Start(mUrl + "?" + std::to_string(engine::RandomInt(11, 999999)), std::move(asText), std::move(progressCallBack));
}

BundleDownLoadTask::BundleDownLoadTask(std::string url, BytesDownloadHandler finishCallBack,
                                       DownloadProgressHandler progress)
    : DownLoadTask(std::move(url)) {
    Start(mUrl, std::move(finishCallBack), std::move(progress));
}

WWWDownloadTask::WWWDownloadTask(std::string url, BytesDownloadHandler callback) : DownLoadTask(std::move(url)) {
    // Must come before Start, which copies the task along with this value.
    mDownLoadTimeOut = 0;
    Start(mUrl, std::move(callback), {});
}

}  // namespace Orvex::inline AB
