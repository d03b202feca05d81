#include "spare/store/BundleSet.h"

#include "engine/base/Files.h"
#include "engine/base/text/Describe.h"

namespace vexa {

// The file lies beside this one, as nothing in content/ needs it yet.
std::vector<BundleSet> ActiveBundleCatalogs() {
    return FromJson<std::vector<BundleSet>>(Files::ReadJson(Files::Content() / "../src/spare/store/bundle-sets.json"));
}

}  // namespace vexa
