#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "social/list/TeamData.h"

namespace engine {
class RecyclingList;
}

namespace vexa {

class UITeamLeaderboardItem;

// Fills a list of teams or players. It stands on the same object as a RecyclingList, which has a template for each kind
// of row: a team, a player, a member of the player's team, and a player with buttons that decide something about him.
// The type of a list item (its model) says which kind of row shows it.
class UIListScroller : public Component {
public:
    using Items = std::vector<std::shared_ptr<ItemDataBaseModel>>;

    float expandableItemExpandFactor = 2;  // the factor by which a touched member's row grows
    bool ShowMemberRole = true;

    std::function<void(const TeamData&)> OnTeamClicked;
    // Called by the two buttons below an opened member's row. OnPromote makes a plain member an admin, and an admin a
    // plain member.
    std::function<void(const TeamMemberData&)> OnKick, OnPromote;
    // What a player's row shows on its right; his trophies when not set.
    std::function<std::string(const PlayerItemData&)> ScoreOf;
    // The number of the first row. It is below 1 when invitations or requests stand above the people: these rows show
    // no number, and the people count from 1.
    int FirstPosition = 1;

    const Items& Data() const { return _data; }
    void SetItems(Items items);
    template <class T>
    void SetItems(const std::vector<T>& items) {
        Items models;
        models.reserve(items.size());
        for (const T& item : items) models.push_back(std::make_shared<T>(item));
        SetItems(std::move(models));
    }
    // Shows newer values. While the same people stand in the same order, an opened row stays open.
    void Update(Items items);
    void AddItemsAt(int index, const Items& models);
    void RemoveItemFrom(int index, int count);
    void ScrollTo(int index);

    void OnItemClicked(int index);

    static void Describe(auto& type) {
        type.Field("expandableItemExpandFactor", &UIListScroller::expandableItemExpandFactor);
        type.Field("ShowMemberRole", &UIListScroller::ShowMemberRole);
    }

private:
    // Returns the RecyclingList on this object. The first call also connects the two: from then on, the list calls Bind
    // to fill a row.
    RecyclingList& List();
    // Fills a row of the list with the item at `index`, and connects its buttons.
    void Bind(Object& row, int index);
    // The parts of Bind: Show writes the item's values into the row. For a member it calls BindMember, which also
    // connects the buttons that open below his row.
    void Show(UITeamLeaderboardItem& row, const ItemDataBaseModel& model, int position);
    void BindMember(UITeamLeaderboardItem& row, const TeamMemberData& member, int position);
    static constexpr int NoRow = -1;
    // Opens a member's row and closes another, gradually. Either may be NoRow.
    void OpenAndClose(int opening, int closing);
    // Closes the open row. Called before rows come or go, since its index may change then.
    void CloseAtOnce();

    Items _data;
    int _openRow = NoRow;
    bool _isWired = false;
};

}  // namespace vexa
