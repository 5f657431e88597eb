/*
 * Lists what UiUtil offers to the engine's type system, apart from the code that does the work.
 * The builder takes member pointers as template arguments, so renaming or removing a listed member
 * has to be followed here, or the table no longer compiles. The conversions that take or return a
 * DateTime are not in the list.
 */
#include "client/core/tools/UiUtil.h"
#include "engine/core/Describe.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

// Takes an owning engine::Bytes where UiUtil::GetNetString takes a view. As a free function with
// another name, it is registered below with the name "GetNetString" spelled out.
static std::string NetString(const engine::Bytes& bytes) { return UiUtil::GetNetString(bytes); }

void UiUtil::Describe(engine::TypeBuilder<UiUtil>& type) {
    type.Property<&UiUtil::CSTimeOffset>()
        .Method<&UiUtil::GetNowTimeStamp>()
        .Method<&UiUtil::GetZeroDotTimeStamp>()
        .Method<&UiUtil::GetNowZeroDotTimeStamp>()
        .Method<&UiUtil::ConvertTimeToDayIdx>()
        .Method<&UiUtil::GetDateTimeString>()
        .Method<&UiUtil::GetDateTimeStrigYMD>()
        .Method<&UiUtil::GetDateTimeStringSimple>()
        .Method<&UiUtil::GetSeverWeek>()
        .Method<&UiUtil::GetTimeString>()
        .Method<&UiUtil::GetCurTimeString>()
        .Method<&NetString>("GetNetString")
        .Method<&UiUtil::GetCharLength>()
        .Method<&UiUtil::GetStringLength>()
        .Method<&UiUtil::GetStringWidth>()
        .Method<&UiUtil::SplitNumber>()
        .Method<&UiUtil::NumberToString>()
        .Method<&UiUtil::AlignNumber>()
        .Method<&UiUtil::NoBreakingSpace>()
        .Method<&UiUtil::GetQualitycolor>()
        .Method<&UiUtil::ToColor>()
        .Method<&UiUtil::ToHexString>()
        .Method<&UiUtil::IntToColor>()
        .Method<&UiUtil::SetTextColor>()
        .Method<&UiUtil::SetImageColor>()
        .Method<&UiUtil::SetImageGrey>()
        .Method<&UiUtil::SetRawImageGrey>()
        .Method<&UiUtil::SetParentGrey>()
        .Method<&UiUtil::ClearAllChild>()
        .Method<&UiUtil::ClearAllChildImmediate>()
        .Method<&UiUtil::CreatItem>()
        .Method<&UiUtil::SetAnchoredPosition>()
        .Method<&UiUtil::SetRotate>()
        .Method<&UiUtil::GetTextCurPrefWidht>()
        .Method<&UiUtil::GetTextCurPrefHeight>()
        .Method<&UiUtil::GetTextHeight>()
        .Method<&UiUtil::GetHeight>()
        .Method<&UiUtil::GetFlyRoot>()
        .Method<&UiUtil::GetHPBarRoot>()
        .Method<&UiUtil::GetCameraRotate>();
}

}  // namespace Orvex
