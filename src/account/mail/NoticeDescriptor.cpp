/*
 * Reads a notice from the server's JSON and turns the escaped line breaks of its message into real
 * ones.
 */
#include "account/mail/NoticeDescriptor.h"

#include "core/JsonHelper.h"

namespace {

// The search goes on behind the inserted text, so a replacement is never replaced again. The text
// to look for must not be empty, or the loop would not end.
void ReplaceAll(std::string& text, std::string_view what, std::string_view with) {
    for (auto at = text.find(what); at != text.npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
}

}  // namespace

NoticeDescriptor::NoticeDescriptor(const Json& jsonObj) {
    JsonHelper::GetIntField(jsonObj, "id", _id);
    JsonHelper::GetBoolField(jsonObj, "kill", _kill);
    JsonHelper::GetBoolField(jsonObj, "important", _important);
    JsonHelper::GetIntField(jsonObj, "interval", _interval);
    JsonHelper::GetLongField(jsonObj, "start_time", _startTime);
    JsonHelper::GetLongField(jsonObj, "end_time", _endTime);
    int contentType;
    JsonHelper::GetIntField(jsonObj, "content_type", contentType);
    _contentType = static_cast<EContentType>(contentType);
    JsonHelper::GetStringField(jsonObj, "title", _title);
    JsonHelper::GetStringField(jsonObj, "message", _message);
    // The order matters. Two backslashes and an n first become one backslash and an n, and then a
    // line break. The other way round, a backslash would be left in front of the break.
    ReplaceAll(_message, R"(\\)", R"(\)");  // however often the writer's tools have escaped the line breaks
    ReplaceAll(_message, R"(\n)", "\n");
    JsonHelper::GetStringField(jsonObj, "image_url", _imageUrl);
}
