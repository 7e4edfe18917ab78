#include "engine/net/Http.h"

#include "engine/Runtime.h"

namespace engine {

struct Http::Impl {};

Http& Http::Current() { return Runtime::Current().Single<Http>(); }
Http::Http() = default;
Http::~Http() = default;
void Http::Deliver() {}

}  // namespace engine
