#include "social/list/UIListScroller.h"

#include <algorithm>
#include <stdexcept>

#include "engine/ui/RecyclingList.h"
#include "engine/ui/motion/Tween.h"
#include "social/list/UITeamLeaderboardItem.h"

namespace vexa {

static const RegisterComponent<UIListScroller> registered("UIListScroller");

// The list shows models: teams, players, members of the player's team. A member's row can be opened: then it grows and
// shows buttons, to send him away or to change his role.

// The kinds of rows, in the order of the list's templates. A ChoiceRow is a player's row whose buttons always show.
enum Kind { TeamRow, PersonRow, MemberRow, ChoiceRow };

static Kind KindOf(const ItemDataBaseModel& model) {
    if (dynamic_cast<const TeamData*>(&model)) return TeamRow;
    if (dynamic_cast<const PlayerChoiceData*>(&model)) return ChoiceRow;
    if (dynamic_cast<const PlayerItemData*>(&model)) return PersonRow;  // also for a GhostPlayerItemData
    if (dynamic_cast<const TeamMemberData*>(&model)) return MemberRow;
    throw std::invalid_argument(std::string("Unrecognized model type: ") + model.CachedType().name());
}

RecyclingList& UIListScroller::List() {
    auto& list = *Owner().Get<RecyclingList>();
    if (_isWired) return list;
    _isWired = true;
    list.KindOf = [this](int index) { return static_cast<int>(KindOf(*_data[static_cast<std::size_t>(index)])); };
    list.Bind = [this](Object& row, int index) { Bind(row, index); };
    return list;
}

void UIListScroller::Bind(Object& object, int index) {
    const ItemDataBaseModel& model = *_data[static_cast<std::size_t>(index)];
    if (auto* button = object.Get<Button>()) {
        // A row that leads nowhere doesn't answer to a tap. OnTeamClicked is set only in lists of teams.
        const auto* member = dynamic_cast<const TeamMemberData*>(&model);
        button->SetEnabled(member ? member->PossibleActions != TeamMemberActions::NONE : OnTeamClicked != nullptr);
        button->Clicked.Replace([this, &object] { OnItemClicked(List().IndexOf(object)); });
    }
    Show(*object.Get<UITeamLeaderboardItem>(), model, index + FirstPosition);
}

void UIListScroller::Show(UITeamLeaderboardItem& row, const ItemDataBaseModel& model, int position) {
    constexpr bool showFull = true;  // with the team's description
    if (const auto* team = dynamic_cast<const TeamData*>(&model)) return row.OnCreation(*team, position, showFull);
    if (const auto* member = dynamic_cast<const TeamMemberData*>(&model)) return BindMember(row, *member, position);
    if (const auto* choice = dynamic_cast<const PlayerChoiceData*>(&model)) return row.OnCreation(*choice, position);
    if (const auto* ghost = dynamic_cast<const GhostPlayerItemData*>(&model)) return row.OnCreation(*ghost, position);
    const auto& player = dynamic_cast<const PlayerItemData&>(model);
    if (ScoreOf)
        row.OnCreation(player, position, ScoreOf(player));
    else
        row.OnCreation(player, position);
}

void UIListScroller::BindMember(UITeamLeaderboardItem& row, const TeamMemberData& member, int position) {
    row.OnCreation(member, position, ShowMemberRole);
    const auto wire = [&member](const Ref<Button>& button, const std::function<void(const TeamMemberData&)>& call) {
        if (button && call) button->Clicked.Replace([call, member] { call(member); });
    };
    wire(row.inspKickButton, OnKick);
    wire(row.inspPromoteDemoteButton, OnPromote);
}

void UIListScroller::SetItems(Items items) {
    _openRow = NoRow;
    Tween::KillAll(this);
    _data = std::move(items);
    List().Reset(static_cast<int>(_data.size()));
}

void UIListScroller::Update(Items items) {
    const auto isSame = [](const auto& item, const auto& shown) {
        return item->Id == shown->Id && KindOf(*item) == KindOf(*shown);
    };
    if (!std::ranges::equal(items, _data, isSame)) return SetItems(std::move(items));
    for (std::size_t i = 0; i < items.size(); ++i) {
        items[i]->expanded = _data[i]->expanded;
        items[i]->nonExpandedSize = _data[i]->nonExpandedSize;
    }
    _data = std::move(items);
    List().RefreshVisible();
}

void UIListScroller::AddItemsAt(int index, const Items& models) {
    CloseAtOnce();
    _data.insert(_data.begin() + index, models.begin(), models.end());
    List().Insert(index, static_cast<int>(models.size()));
}

void UIListScroller::RemoveItemFrom(int index, int count) {
    CloseAtOnce();
    _data.erase(_data.begin() + index, _data.begin() + index + count);
    List().Remove(index, count);
}

void UIListScroller::ScrollTo(int index) {
    constexpr float middle = 0.5f;  // of the view, and of the row
    List().ScrollTo(index, middle, middle);
}

void UIListScroller::OnItemClicked(int index) {
    if (index < 0 || index >= static_cast<int>(_data.size())) return;
    const ItemDataBaseModel& model = *_data[static_cast<std::size_t>(index)];
    if (const auto* team = dynamic_cast<const TeamData*>(&model)) {
        if (OnTeamClicked) OnTeamClicked(*team);
        return;
    }
    const auto* member = dynamic_cast<const TeamMemberData*>(&model);
    if (!member || member->PossibleActions == TeamMemberActions::NONE) return;
    if (member->expanded)
        OpenAndClose(NoRow, index);
    else
        OpenAndClose(index, _openRow);
}

void UIListScroller::OpenAndClose(int opening, int closing) {
    constexpr float seconds = 0.2f;
    constexpr int steps = 1000;
    Tween::KillAll(this, Tween::ToTheEnd);  // a row that still opens or closes does so at once
    _openRow = opening;
    if (opening != NoRow) {
        ItemDataBaseModel& model = *_data[static_cast<std::size_t>(opening)];
        if (const Object* row = List().RowAt(opening)) model.nonExpandedSize = row->Get<Rect>()->Height();
        model.expanded = true;
    }
    // A refreshed row shows buttons if its model is `expanded`. So the row that opens gets them now, and the one that
    // closes keeps them until the end of its motion.
    List().RefreshVisible();
    if (closing != NoRow) _data[static_cast<std::size_t>(closing)]->expanded = false;
    const auto resize = [this](int index, float openPart) {
        if (index == NoRow) return;
        const ItemDataBaseModel& model = *_data[static_cast<std::size_t>(index)];
        const float growth = (expandableItemExpandFactor - 1) * openPart;
        List().RequestSize(index, model.nonExpandedSize * (1 + growth));
    };
    Tween::Count(0, steps, seconds, [=](std::int64_t step) {
        const float part = static_cast<float>(step) / steps;
        resize(opening, part);
        resize(closing, 1 - part);
    }).OnComplete([this] {
          List().RefreshVisible();
      }).SetTarget(this);
}

void UIListScroller::CloseAtOnce() {
    if (_openRow != NoRow) OpenAndClose(NoRow, _openRow);
    Tween::KillAll(this, Tween::ToTheEnd);  // skips the motion: the row is closed now
}

}  // namespace vexa
