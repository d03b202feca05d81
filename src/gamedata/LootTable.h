#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Random.h"

namespace vexa {

class RGMObject;
class RGMTable;
using RGMEntry = std::shared_ptr<RGMObject>;
using RGMResults = std::vector<RGMEntry>;

// The shared random source of everything that drops.
class RandomNumberGenerator {
public:
    // Sets the randomizer, from which all draws take their random numbers. A randomizer with the same seed brings the
    // same draws again. Without a value, the game makes a new randomizer, whose draws nobody can foretell.
    static void SetRandomizer(std::optional<engine::Random> randomizer);

    // These four return a random number from `min`, or from 0, up to `max`. They never return `max` itself.
    static double GetDoubleValue(double max) { return GetDoubleValue(0, max); }
    static double GetDoubleValue(double min, double max);
    static int GetIntValue(int max) { return GetIntValue(0, max); }
    // Throws std::invalid_argument when max lies below min.
    static int GetIntValue(int min, int max);
    // 0.25 hits a quarter of the time.
    static bool IsPercentHit(double percent) { return GetDoubleValue(1) < percent; }
};

// An entry of a loot table. When the table draws an RGMObject, the object itself is added to the result: it drops.
// Some classes below add something else: RGMCreatableObject adds a new object, RGMNullValue adds nothing, and
// RGMTable adds what it draws from its own entries.
class RGMObject : public std::enable_shared_from_this<RGMObject> {
public:
    double Probability = 0;  // weight among the table's entries
    bool IsUnique = false;   // drops at most once in each RGMTable::Result
    bool AlwaysDrops = false;
    bool Enabled = true;
    RGMTable* MyLootTable = nullptr;  // the table that holds it

    // Listeners, which OnPreResult, OnResultHit and OnPostResult call.
    std::vector<std::function<void(RGMObject&)>> PreResult;
    std::vector<std::function<void(RGMObject&)>> ResultHit;
    std::vector<std::function<void(RGMObject&, const RGMResults&)>> PostResult;

    RGMObject() = default;
    explicit RGMObject(double probability, bool unique = false, bool alwaysDrops = false, bool enabled = true)
        : Probability(probability), IsUnique(unique), AlwaysDrops(alwaysDrops), Enabled(enabled) {}
    // A copy stands in no table, and has no listeners.
    RGMObject(const RGMObject& other)
        : RGMObject(other.Probability, other.IsUnique, other.AlwaysDrops, other.Enabled) {}
    virtual ~RGMObject() = default;

    // Called on each entry before its table draws, also on those that aren't enabled.
    virtual void OnPreResult();
    // Called each time the entry is drawn; it may change itself or its table.
    virtual void OnResultHit();
    // Called on everything that dropped, once the result is complete.
    virtual void OnPostResult(const RGMResults& results);

    // The entry's description. A class without one of its own gives the line of ToString.
    virtual std::string Text() const { return ToString(); }
    // One line, for logs: its type, weight and flags.
    virtual std::string ToString(int indentationLevel = 0) const { return Line(indentationLevel, "RGMObject"); }

protected:
    friend class RGMTable;
    virtual void DropInto(RGMResults& results) { results.push_back(shared_from_this()); }
    std::string Line(int indentationLevel, const std::string& kind, const std::string& about = "") const;
};

// Drops a new object of its own kind each time.
class RGMCreatableObject : public RGMObject {
public:
    using RGMObject::RGMObject;
    virtual RGMEntry CreateInstance() const = 0;

protected:
    void DropInto(RGMResults& results) override { results.push_back(CreateInstance()); }
};

template <class T>
class RGMValue : public RGMObject {
public:
    T Value{};

    RGMValue(T value, double probability, bool unique = false, bool alwaysDrops = false, bool enabled = true)
        : RGMObject(probability, unique, alwaysDrops, enabled), Value(std::move(value)) {}

    std::string ToString(int indentationLevel = 0) const override {
        std::string value;
        if constexpr (requires { std::to_string(Value); })
            value = std::to_string(Value);
        else
            value = NamesOf(Value)[static_cast<std::size_t>(Value)];
        return Line(indentationLevel, "RGMValue", "\"" + value + "\",");
    }
};

// A chance of getting nothing. Logs show it as an RGMValue without a value.
class RGMNullValue : public RGMObject {
public:
    explicit RGMNullValue(double probability) : RGMObject(probability) {}
    std::string ToString(int indentationLevel = 0) const override {
        return Line(indentationLevel, "RGMValue", "\"(null)\",");
    }

protected:
    void DropInto(RGMResults&) override {}
};

// A loot table. First, all entries that always drop come into its result. If they are fewer than `ResultCount`, the
// table draws for the rest, by the weights of its other entries. A table can be an entry of another one.
class RGMTable : public RGMObject {
public:
    int ResultCount = 1;

    RGMTable() : RGMObject(1) {}
    RGMTable(std::vector<RGMEntry> contents, int count, double probability, bool unique, bool always, bool enabled)
        : RGMObject(probability, unique, always, enabled), ResultCount(count), _contents(std::move(contents)) {
        for (const RGMEntry& entry : _contents) entry->MyLootTable = this;
    }

    void ClearContents() { _contents.clear(); }
    void AddEntry(RGMEntry entry);
    void AddEntry(RGMEntry entry, double probability);
    void AddEntry(RGMEntry entry, double probability, bool unique, bool always, bool enabled);
    void RemoveEntry(RGMObject& entry);
    void RemoveEntry(std::size_t index);
    const std::vector<RGMEntry>& Contents() const { return _contents; }
    int ContentCount() const { return static_cast<int>(_contents.size()); }

    // Draws anew at each call. The result can hold fewer entries than ResultCount, because a draw that brings nothing
    // isn't repeated.
    RGMResults Result();

    // A table calls the listeners of its entries, but none of its own.
    void OnPreResult() override {}
    void OnResultHit() override {}
    void OnPostResult(const RGMResults&) override {}
    // The table and its entries, a line each.
    std::string ToString(int indentationLevel = 0) const override;

protected:
    void DropInto(RGMResults& results) override;

private:
    void AddToResult(RGMResults& results, const RGMEntry& entry);
    void DrawByWeight(RGMResults& results);

    std::vector<RGMEntry> _contents;
    std::vector<const RGMObject*> _uniqueDrops;  // the unique entries that have already dropped in this Result
};

}  // namespace vexa
