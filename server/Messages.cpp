#include "server/Messages.h"

#include <nlohmann/json.hpp>

#include "core/DataError.h"

namespace server {

namespace {
constexpr const char* newestGame = "1.6.13";
}

std::string Messages::NameOf(const Json& request) {
    const auto name = request.find("name");
    if (name == request.end() || !name->is_string()) throw DataError("the request has no name");
    return *name;
}

Json Messages::Answer(const Json& request) {
    if (NameOf(request) == "version") return Version();
    return {{"is_success", false}};
}

// Where the game finds everything else.
Json Messages::Version() const {
    const auto address = [this](int port) { return Json{{"ip", _options.host}, {"port", port}}; };
    const std::string bundles = "http://" + _options.host + ":" + std::to_string(_options.port) + "/bundles/";
    return {{"is_success", true},
            {"version", newestGame},
            {"state", {{"code", 1}}},
            {"assetbundle_version", {{"1.0.0", "1"}}},
            {"assetbundle_url_list", Json::array({bundles})},
            {"rest_url", address(_options.port)},
            {"game_url", address(_options.pubPort)}};
}

}  // namespace server
