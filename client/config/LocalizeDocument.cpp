/*
 * Fetches numbered texts through one script call that all the components share, and puts them on
 * UI labels as these are created.
 */
#include "client/config/LocalizeDocument.h"

#include "engine/core/Describe.h"
#include "engine/text/Format.h"
#include "engine/ui/Text.h"

namespace Orvex {

namespace {

std::string Separator() { return LocalizeDocument::PARAM_SP_CHAR; }

}  // namespace

GetDocCall LocalizeDocument::mGetDocCall("Common.GetDoc");

std::string LocalizeDocument::GetDoc(int id, const std::string& param) {
    return mGetDocCall.Exists() ? mGetDocCall(id, param) : engine::Format("doc_{0}_{1}", id, param);
}

void LocalizeDocument::OnCreated() {
    auto* label = Owner().Get<engine::Text>();
    // ID 0 means no document, so the label keeps its own text.
    if (label && ID != 0) label->text = GetDoc(ID, Param);
}

// Replaces the shared call with a fresh one, dropping what the old one held.
void LocalizeDocument::OnDestroyed() { mGetDocCall = GetDocCall("Common.GetDoc"); }

void LocalizeDocument::Describe(engine::TypeBuilder<LocalizeDocument>& type) {
    type.Field<&LocalizeDocument::ID>()
        .Field<&LocalizeDocument::Param>()
        .Property<&Separator>("PARAM_SP_CHAR")
        .Method<&LocalizeDocument::GetDoc>();
}

}  // namespace Orvex
