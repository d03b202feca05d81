#pragma once

#include <string>
#include <vector>

namespace vexa {

// Bundles that the shop shows together.
struct BundleSet {
    std::vector<std::string> BundleIds;

    static void Describe(auto& type) { type.Field("BundleIds", &BundleSet::BundleIds); }
};

// The starter bundles, and then those of the rally.
std::vector<BundleSet> ActiveBundleCatalogs();

}  // namespace vexa
