/*
 * Gets the shared DeviceServices from the current Runtime's Single.
 */
#include "shell/native/DeviceServices.h"

#include "engine/Runtime.h"

NativeGroup::DeviceServices& NativeGroup::DeviceServices::Current() {
    return engine::Runtime::Current().Single<DeviceServices>();
}
