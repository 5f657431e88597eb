#pragma once

#include <functional>
#include <string>
#include <thread>

#include "client/assets/update/ABSizeCalc.h"
#include "client/assets/update/ABStateMgr.h"

namespace Orvex::inline AB {

/// Finds out on a thread of its own which packets this device lacks, and enters them into ABStateMgr and ABSizeCalc.
class CompareThread {
public:
    /// Both are called on the main thread. No success: a list can't be read.
    using ProgressCallback = std::function<void(float progress)>;
    using FinishCallback = std::function<void(bool sucess)>;

    CompareThread(ProgressCallback progressCallback, FinishCallback finishCallback);
    ~CompareThread() { m_thread.join(); }

private:
    void DoCompare();
    void Compare();

    const std::string rootDir = ABCommon::RootDir(), localCfgPath = ABCommon::LocalListPath();
    const std::string m_bundleList = ABCommon::ABListPath();
    const ProgressCallback progressCallback;
    const FinishCallback finishCallback;
    const bool m_checkBundles;
    ABStateMgr& m_states = ABStateMgr::Instance();
    ABSizeCalc& m_sizes = ABSizeCalc::Instance();
    std::thread m_thread;
};

}  // namespace Orvex::inline AB
