/*
 * Loads the settings at the first call; all callers share one changeable copy.
 */
#include "vehicle/drive/Drv_Settings.h"

#include "core/values/ReadConfig.h"

namespace vexa {

Drv_Settings& Drv_Settings::Instance() {
    static auto settings = ReadConfig<Drv_Settings>("Drv_Settings");
    return settings;
}

}  // namespace vexa
