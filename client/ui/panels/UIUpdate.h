#pragma once

#include <string>
#include <vector>

#include "client/core/EventMgr.h"
#include "engine/core/Callback.h"
#include "engine/core/Component.h"
#include "engine/core/Node.h"
#include "engine/core/WorldValue.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// The dialog box of the update screen. There are two ways out of it: what it offers, or to quit.
class UIUpdateTip final : public engine::Component {
public:
    engine::Ref<engine::Text> DesLabel, TipsLabel;
    engine::Ref<engine::SceneObject> SureBtn, CancelBtn, CloselBtn;

    /// Asks whether to download what is missing.
    void ShowMsg(engine::Callback<void()> sureCallBack);
    void ShowByText(const std::string& msg, engine::Callback<void()> callBack, bool hideCancel);
    void OnSureBtnClick();
    void OnCancelBtnClick();

    void OnStart() override;
    static void Describe(engine::TypeBuilder<UIUpdateTip>& type);

private:
    engine::Callback<void()> SureCallBack;
};

/// The screen that is shown while the assets are brought up to date: starts the update, shows how far it is, asks what
/// it has to ask, and enters the game.
class UIUpdate final : public engine::Component {
public:
    /// Off where nobody can answer, in a run without a display: downloads begin without a question.
    inline static engine::WorldValue<bool> AsksPlayer = true;

    std::vector<engine::Ref<engine::Image>> Images;  // of the slide show
    engine::Ref<engine::Image> BackImage;            // shows the current one
    engine::Ref<engine::Button> PreButton, NextButton;
    engine::Ref<engine::RectNode> Progress;
    engine::Ref<engine::Text> mUILabel;
    engine::Ref<UIUpdateTip> mAssetUpdateUIMsgTips;

    void OnUpdateProgress(GameEvent ge, EventParameter* parameter);
    void OnLogin();
    void OnPreClick();
    void OnNextClick();

    void OnCreated() override;
    void OnStart() override;
    void FrameStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<UIUpdate>& type);

private:
    /// Any but the current one.
    void AutoRefreshImage();
    void ManuelRefreshImage();
    void InstallPackage(EventParameter& parameter);

    static constexpr float mRefreshGap = 10;  // seconds

    int32_t mCurIndex = -1;
    float mCurRefreshTime = 0;  // until the next picture
};

}  // namespace Orvex
