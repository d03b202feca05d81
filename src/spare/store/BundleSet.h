#pragma once

#include <string>
#include <vector>

namespace vexa {

// Bundles that the shop shows together.
struct BundleSet {
    std::vector<std::string> BundleIds;

    static void Describe(auto& type) { type.Field("BundleIds", &BundleSet::BundleIds); }
};

// The sets in bundle-sets.json, which stands beside this file.
std::vector<BundleSet> ActiveBundleCatalogs();

}  // namespace vexa
