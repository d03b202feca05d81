#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// A named value that a record keeps beside its fixed fields.
struct DataProperty {
    std::string Key;
    std::string Val;

    static void Describe(auto& type) {
        type.Field("Key", &DataProperty::Key);
        type.Field("Val", &DataProperty::Val);
    }
};

// A record with a list of DataProperty.
class IHasDataProperties {
public:
    virtual ~IHasDataProperties() = default;
    virtual std::vector<DataProperty>& Data() = 0;
};

// A list of DataProperty without a record around it, such as the filter of a query.
class DynamicData : public IHasDataProperties {
public:
    std::vector<DataProperty> Properties;
    std::vector<DataProperty>& Data() override { return Properties; }
};

// The value of the first entry with the key, or `defaultVal` when there is none. The versions for int and float throw
// std::invalid_argument when the value isn't a number.
std::string GetProperty(const IHasDataProperties& dataObject, std::string_view key, std::string_view defaultVal);
int GetProperty(const IHasDataProperties& dataObject, std::string_view key, int defaultVal);
float GetProperty(const IHasDataProperties& dataObject, std::string_view key, float defaultVal);

void SetProperty(IHasDataProperties& dataObject, std::string_view key, std::string_view newVal);
void SetProperty(IHasDataProperties& dataObject, std::string_view key, int newVal);
void SetProperty(IHasDataProperties& dataObject, std::string_view key, float newVal);

// Removes all entries with the key and returns how many there were.
int RemoveProperty(IHasDataProperties& dataObject, std::string_view key);

}  // namespace vexa
