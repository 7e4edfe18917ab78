#include "engine/ui/Pointer.h"

#include "engine/Runtime.h"

namespace ui {

Pointer& Pointer::Current() { return engine::Runtime::Current().Single<Pointer>(); }
void Pointer::Update() {}

}  // namespace ui
