/*
 * Ends the wait for a purchase by removing the mask from the scene and then showing a copy of the
 * outcome's template, if one is set. Apart from that, it fetches text over HTTP.
 */
#include "client/platform/AppStore.h"

#include <stdexcept>

#include "engine/core/Node.h"
#include "engine/core/World.h"
#include "engine/io/Http.h"

namespace Orvex {

void AppStore::GoOn() {
    if (engine::SceneObject* mask = engine::World::Current().Find("paymoneywaittingmask(Clone)"))
        engine::Destroy(*mask);
}

void AppStore::GoOnWith(const engine::Ref<engine::SceneObject>& outcome) {
    GoOn();
    if (outcome) engine::Instantiate(*outcome);  // where the template stands
}

// The data travels in the address: "a=1" is appended as "?a=1", and empty data adds no question
// mark.
std::string AppStore::HttpGet(const std::string& Url, const std::string& postDataStr) {
    const engine::HttpResult answer = engine::FetchHttp({.url = Url + (postDataStr.empty() ? "" : "?") + postDataStr,
                                                         .timeout = 1,
                                                         .headers = {"Content-Type: text/html;charset=UTF-8"}});
    if (!answer) throw std::runtime_error(answer.error);
    return answer.Text();
}

}  // namespace Orvex
