#include "client/assets/update/ABCompare.h"

#include "client/assets/update/ABUpdateMgr.h"
#include "client/assets/update/CompTools.h"
#include "client/assets/update/DownLoadTask.h"
#include "client/assets/update/JsonTool.h"
#include "client/core/LogMgr.h"
#include "engine/io/Files.h"
#include "engine/text/Split.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex::inline AB {

using engine::Bytes;
using engine::LocalTexts;

namespace {

/// Puts a list that came zipped in its place once `read` could make something of it. False leaves the old one.
bool Accept(const Bytes& zipped, const std::string& path, const std::function<void(const Bytes&)>& read) {
    try {
        Bytes list = ZipCompTool::UncompressBytes(zipped);
        read(list);
        if (!engine::files::Write(path, list)) throw std::runtime_error("it can't be written");
        return true;
    } catch (const std::exception& e) {
        LogMgr::ErrorLog("The downloaded list " + path + " is refused: " + e.what());
        return false;
    }
}

}  // namespace

void ABVersion::GetVersion(ABVersionHandler finishCallback, ABUpdateMgr* parent) {
    mFinishCallback = std::move(finishCallback);
    mParent = parent;
    TextDownLoadTask(
        ABCommon::RootUrl() + ABCommon::RootUrlVersionFileName,
        [this](bool success, const std::string& content) { GetVersionCallback(success, content); },
        [this](float progress) { mParent->UpdateProgress(LocalTexts::Find("19"), progress); });
}

void ABVersion::GetVersionCallback(bool success, const std::string& content) {
    if (!success || content.empty()) return mFinishCallback(false, "", false, "");
    std::vector<std::string_view> fields = engine::Split(content, '#');
    ABCommon& common = ABCommon::Instance();
    common.RootUrlVersion = fields[0];
    bool install = fields.size() > 1;
    if (install) common.NewPkgVersion = fields[1];
    bool current = fields[0] == ABCommon::LocalVersion();
    mFinishCallback(true, current ? "" : common.RootUrlVersion, install,
                    std::string(fields.size() > 2 ? fields[2] : ""));
}

void ABCompare::BeginCompare(ABUpdateMgr* parent, ABCompareHandler callBack) {
    mParent = parent;
    mFinishCallBack = std::move(callBack);
    mABUrl = ABCommon::RemoteUrl() + "ABList_Compress" + ABCommon::GetRandomUrl();
    mFileUrl = ABCommon::RemoteUrl() + "ABPacketData.bytes_Compress" + ABCommon::GetRandomUrl();
    mParent->UpdateProgress(LocalTexts::Find("9"), 0);
    GetABList(true);
}

void ABCompare::GetABList(bool reset) {
    if (reset) mTryCount = 0;
    BundleDownLoadTask(
        mABUrl, [this](bool success, const Bytes& data) { OnGetABListCallback(success, data); },
        [this](float progress) { mParent->UpdateProgress(LocalTexts::Find("9"), progress * 0.5f); });
}

void ABCompare::OnGetABListCallback(bool success, const Bytes& data) {
    auto read = [](const Bytes& list) { JsonHelper::FromJson<AssetBundleConfig>(engine::AsText(list)); };
    if (success && Accept(data, ABCommon::ABListPath(), read))
        GetFileList(true);
    else if (TryAgain())
        GetABList(false);
    else
        mFinishCallBack(false, 1);
}

void ABCompare::GetFileList(bool reset) {
    if (reset) mTryCount = 0;
    BundleDownLoadTask(
        mFileUrl, [this](bool success, const Bytes& data) { OnGetFileListCallback(success, data); },
        [this](float progress) { mParent->UpdateProgress(LocalTexts::Find("9"), 0.5f + progress * 0.5f); });
}

void ABCompare::OnGetFileListCallback(bool success, const Bytes& data) {
    auto read = [](const Bytes& list) { ABPacket::ParseBytesData(list); };
    if (success && Accept(data, ABCommon::RootDir() + ABPacket::BytesFileName(), read))
        CompareVersion();
    else if (TryAgain())
        GetFileList(false);
    else
        mFinishCallBack(false, 2);
}

void ABCompare::CompareVersion() {
    auto report = [this](float progress) { mParent->UpdateProgress(LocalTexts::Find("10"), progress); };
    report(0);
    m_compare.reset();  // one that is still at it ends first
    m_compare = std::make_unique<CompareThread>(report, [this](bool success) { CompareFinish(success); });
}

void ABCompare::CompareFinish(bool success) {
    if (!success) return mFinishCallBack(false, 2);
    mParent->UpdateProgress(LocalTexts::Find("10"), 1);
    mFinishCallBack(true, 0);
}

void ABUrl::GetRemoteDownloadUrl(TextDownloadHandler finishCallback, ABUpdateMgr* parent) {
    mFinishCallback = std::move(finishCallback);
    mParent = parent;
}

void ABUrl::GetUrlCallback(bool success, const std::string& content) {
    if (mFinishCallback) mFinishCallback(success, content);
}

void ABUrl::UpdateGetUrlProgress(float progress) { mParent->UpdateProgress(LocalTexts::Find("18"), progress); }

}  // namespace Orvex::inline AB
