#include "spare/store/BundleSet.h"

#include "core/UseEngine.h"
#include "engine/base/Files.h"

namespace vexa {

// The game doesn't use bundle sets yet. So their file lies beside this source file, and not in content/.
std::vector<BundleSet> ActiveBundleCatalogs() {
    return FromJson<std::vector<BundleSet>>(Files::ReadJson(Files::Content() / "../src/spare/store/bundle-sets.json"));
}

}  // namespace vexa
