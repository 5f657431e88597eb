#include "client/assets/update/ABCompare.h"

#include <optional>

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

constexpr size_t mostList = size_t{64} << 20;  // bytes; that of a whole game has a few

/// A list that came zipped, once `read` could make something of it. A damaged one is none, with a line in the log.
template <class Read>
std::optional<Bytes> Unpack(const Bytes& zipped, const std::string& path, Read read) {
    try {
        Bytes list = ZipCompTool::UncompressBytes(zipped);
        if (list.size() > mostList) throw std::runtime_error("it is too large");
        read(list);
        return list;
    } catch (const std::exception& e) {
        LogMgr::ErrorLog("The downloaded list " + path + " is refused: " + e.what());
        return std::nullopt;
    }
}

bool Save(const std::string& path, const Bytes& list) {
    if (engine::files::Write(path, list)) return true;
    LogMgr::ErrorLog("The downloaded list " + path + " can't be written");
    return false;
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
    // A network's log-in page answers for every address.
    size_t start = content.find_first_not_of("\xEF\xBB\xBF \t\r\n");
    if (!success || start == std::string::npos || content[start] == '<') return mFinishCallback(false, "", false, "");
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
    auto list = success ? Unpack(data, ABCommon::ABListPath(), read) : std::nullopt;
    if (!list) return TryAgain() ? GetABList(false) : mFinishCallBack(false, 1);
    m_bundleList = std::move(*list);
    GetFileList(true);
}

void ABCompare::GetFileList(bool reset) {
    if (reset) mTryCount = 0;
    BundleDownLoadTask(
        mFileUrl, [this](bool success, const Bytes& data) { OnGetFileListCallback(success, data); },
        [this](float progress) { mParent->UpdateProgress(LocalTexts::Find("9"), 0.5f + progress * 0.5f); });
}

void ABCompare::OnGetFileListCallback(bool success, const Bytes& data) {
    auto read = [](const Bytes& list) { ABPacket::ParseBytesData(list); };
    const std::string path = ABCommon::RootDir() + ABPacket::BytesFileName();
    auto list = success ? Unpack(data, path, read) : std::nullopt;
    // The bundle list last: should the game be entered without an update, the bundles here still need the old one.
    if (list && Save(path, *list) && Save(ABCommon::ABListPath(), m_bundleList))
        CompareVersion();
    else if (TryAgain())
        GetFileList(false);
    else
        mFinishCallBack(false, 2);
}

void ABCompare::CompareVersion() {
    // From here on until the first phase is complete, the bundles are of two versions.
    if (ABCommon::ForceVersion() != ABCommon::Instance().RootUrlVersion) ABCommon::WriteForceVersion("");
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
