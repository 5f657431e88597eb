#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/core/Node.h"
#include "engine/io/Bytes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// The start-up screen that looks for a newer file of game code on the content server. It is taken up after a restart,
/// for which the player is asked. Whatever fails, the client goes on with the code that it has.
///
/// The server's folder "Dll/" holds the version, the zipped file and its Ed25519 signature in Base64, under the file's
/// name with ".sig". The public key, also in Base64, is the setting "DllPublicKey"; without one no file is accepted.
class UIDllUpdate final : public engine::Component {
public:
    engine::Ref<engine::RectNode> Progress;
    engine::Ref<engine::Text> TipText;
    engine::Ref<engine::SceneObject> DialogGo;  // asks for the restart
    engine::Ref<engine::Button> OKButton;
    std::string dllFileName = "GameCode.bytes";

    void OnClickOK();
    void OnStart() override;
    static void Describe(engine::TypeBuilder<UIDllUpdate>& type);

private:
    engine::Routine CheckDllVersion();
    engine::Routine LoadDll();
    /// Puts the file in its place when the signature is the publisher's. False with a line in the log when it isn't.
    bool Install(engine::Bytes zipped, const std::string& signature) const;
    void ShowProgress(float progress);
    void GoOn(const char* tip);

    inline static const std::string dllVersionName = "DllVersion.txt";

    std::string localDllVersion, remoteDllVerson;
    std::string localDllBase;  // folder of the code file
    float mProgress = 0;
};

}  // namespace Orvex
