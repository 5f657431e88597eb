#pragma once

#include <chrono>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/core/WorldValue.h"
#include "engine/io/Bytes.h"
#include "engine/math/Math.h"

namespace engine {
class Image;
class RawImage;
class Text;
}  // namespace engine

namespace Orvex {

/// Tools of the panels: times as the server counts them, colours, measures of texts, children of elements.
/// A stamp is a Unix time in seconds; texts show it in the device's time zone.
class UiUtil {
public:
    using DateTime = std::chrono::system_clock::time_point;

    /// What to add to the device's clock to get the server's, in seconds. Each login sets it.
    inline static engine::WorldValue<int64_t> CSTimeOffset = 0;

    /// In milliseconds.
    static int64_t ConvertDateTimeToUnix(DateTime time);
    static int64_t ConvertTimeToTimeStamp(DateTime dateTime) { return ConvertDateTimeToUnix(dateTime) / 1000; }
    static DateTime ConvertSecondToDateTime(int32_t second);
    /// The server's time now.
    static int64_t GetNowTimeStamp();
    /// The local midnight before.
    static int64_t GetZeroDotTimeStamp(int64_t time);
    static int64_t GetNowZeroDotTimeStamp() { return GetZeroDotTimeStamp(GetNowTimeStamp()); }
    /// Days since 1970, as they change at local midnight.
    static int32_t ConvertTimeToDayIdx(int32_t second);
    /// "2026.01.31 09:05:00"
    static std::string GetDateTimeString(int64_t stamp);
    /// "2026:01:31"
    static std::string GetDateTimeStrigYMD(int64_t stamp);
    /// "09:05:00"
    static std::string GetDateTimeStringSimple(int64_t stamp);
    /// 0 is Sunday.
    static int GetSeverWeek();
    /// "01:02:05", or minutes alone before the colon: "62:05".
    static std::string GetTimeString(int sec, bool showhour);
    /// "9:05", by the device's clock.
    static std::string GetCurTimeString();

    static std::string GetNetString(engine::ByteView bytes);
    /// In UTF-16 units.
    static int GetCharLength(const std::string& str);
    static int GetStringLength(const std::string& str) { return GetCharLength(str); }
    /// In bytes of UTF-16.
    static int GetStringWidth(const std::string& str) { return 2 * GetCharLength(str); }
    /// The whole numbers between any of the separators.
    static std::vector<int> SplitNumber(const std::string& str, const std::string& sp);
    /// With spaces in front up to that width.
    static std::string NumberToString(double num, int w);
    /// The next multiple, at least `min` if that is positive.
    static int AlignNumber(int num, int align, int min);
    /// Lines are not broken at its spaces.
    static std::string NoBreakingSpace(const std::string& str);
    static std::string GetQualitycolor(int quality);

    /// "RRGGBB" or "RRGGBBAA"; `def` for all else.
    static engine::Color ToColor(const std::string& str, engine::Color def);
    static std::string ToHexString(engine::Color c);
    /// 0xRRGGBBAA
    static engine::Color IntToColor(int32_t val) { return engine::Color::FromPacked(static_cast<uint32_t>(val)); }
    static void SetTextColor(engine::Text& txt, float r, float g, float b, float a);
    static void SetImageColor(engine::Image& img, float r, float g, float b, float a);
    static void SetImageGrey(engine::Image& img, bool grey);
    static void SetRawImageGrey(engine::RawImage& img, bool grey);
    /// All images and texts at and below the node.
    static void SetParentGrey(engine::Node& trs, bool grey);

    static void ClearAllChild(engine::Node& parent);
    static void ClearAllChildImmediate(engine::Node& t);
    static engine::SceneObject& CreatItem(engine::SceneObject& itemPrefab, engine::SceneObject* parent);
    static void SetAnchoredPosition(engine::RectNode& rt, float x, float y);
    static void SetRotate(engine::RectNode& rt, float x, float y, float z);
    static int GetTextCurPrefWidht(engine::Text* text);
    static int GetTextCurPrefHeight(engine::Text* text);
    /// As the element is scaled.
    static float GetTextHeight(engine::Text* tt);
    /// Of the element's rectangle as laid out.
    static float GetHeight(engine::RectNode& rt);
    /// The canvas of all flying texts, made at first use; null when its template is missing.
    static engine::Node* GetFlyRoot();
    /// The same for the bars and names over heads.
    static engine::Node* GetHPBarRoot();
    /// The yaw of the follow camera, in degrees; 0 without one.
    static float GetCameraRotate();

    static void Describe(engine::TypeBuilder<UiUtil>& type);

private:
    inline static engine::Ref<engine::SceneObject> s_FlyTextRoot;
};

}  // namespace Orvex
