#include "boot/DeviceConfigurator.h"

engine::Static<engine::Ref<DeviceConfigurator>> DeviceConfigurator::Instance;
