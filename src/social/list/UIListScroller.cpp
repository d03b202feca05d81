#include "social/list/UIListScroller.h"

#include <algorithm>
#include <stdexcept>

#include "engine/ui/RecyclingList.h"
#include "engine/ui/motion/Tween.h"
#include "social/list/UITeamLeaderboardItem.h"

namespace vexa {

static const RegisterComponent<UIListScroller> registered("UIListScroller");

// In the order of the list's templates.
enum Kind { TeamRow, PersonRow, MemberRow, ChoiceRow };

static Kind KindOf(const ItemDataBaseModel& model) {
    if (dynamic_cast<const TeamData*>(&model)) return TeamRow;
    if (dynamic_cast<const PlayerChoiceData*>(&model)) return ChoiceRow;
    if (dynamic_cast<const PlayerItemData*>(&model)) return PersonRow;
    if (dynamic_cast<const TeamMemberData*>(&model)) return MemberRow;
    throw std::invalid_argument(std::string("Unrecognized model type: ") + model.CachedType().name());
}

RecyclingList& UIListScroller::List() {
    auto& list = *Owner().Get<RecyclingList>();
    if (std::exchange(_isWired, true)) return list;
    list.KindOf = [this](int index) { return static_cast<int>(KindOf(*_data[static_cast<std::size_t>(index)])); };
    list.Bind = [this](Object& row, int index) { Bind(row, index); };
    return list;
}

void UIListScroller::Bind(Object& object, int index) {
    auto& row = *object.Get<UITeamLeaderboardItem>();
    ItemDataBaseModel& model = *_data[static_cast<std::size_t>(index)];
    const int position = index + FirstPosition;
    const auto* member = dynamic_cast<const TeamMemberData*>(&model);
    if (auto* button = object.Get<Button>()) {
        // A row that leads nowhere doesn't answer to a tap.
        button->SetEnabled(member ? member->PossibleActions != TeamMemberActions::NONE : OnTeamClicked != nullptr);
        button->Clicked.Replace([this, &object] { OnItemClicked(List().IndexOf(object)); });
    }
    constexpr bool showFull = true;
    if (const auto* team = dynamic_cast<const TeamData*>(&model))
        row.OnCreation(*team, position, showFull);
    else if (member)
        BindMember(row, *member, position);
    else if (const auto* choice = dynamic_cast<const PlayerChoiceData*>(&model))
        row.OnCreation(*choice, position);
    else if (const auto* ghost = dynamic_cast<const GhostPlayerItemData*>(&model))
        row.OnCreation(*ghost, position);
    else {
        const auto& player = dynamic_cast<const PlayerItemData&>(model);
        if (ScoreOf)
            row.OnCreation(player, position, ScoreOf(player));
        else
            row.OnCreation(player, position);
    }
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
    _openRow = -1;
    Tween::KillAll(this);
    _data = std::move(items);
    List().Reset(static_cast<int>(_data.size()));
}

void UIListScroller::Update(Items items) {
    const auto isSame = [](const auto& item, const auto& row) {
        return item->Id == row->Id && KindOf(*item) == KindOf(*row);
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
    ItemDataBaseModel& model = *_data[static_cast<std::size_t>(index)];
    if (const auto* team = dynamic_cast<TeamData*>(&model)) {
        if (OnTeamClicked) OnTeamClicked(*team);
    } else if (const auto* member = dynamic_cast<TeamMemberData*>(&model)) {
        if (member->PossibleActions != TeamMemberActions::NONE) Expand(index, !member->expanded);
    }
}

static constexpr float ExpandSeconds = 0.2f;
static constexpr int Steps = 1000;  // steps in which a row opens or closes

void UIListScroller::Expand(int index, bool expanded) {
    if (index < 0) return;
    Tween::KillAll(this, Tween::ToTheEnd);  // a row that still opens or closes does so at once
    const int openBefore = std::exchange(_openRow, expanded ? index : -1);
    // While a row opens, the row that was open closes.
    const bool closesOther = expanded && openBefore >= 0 && openBefore != index;
    if (expanded) {
        ItemDataBaseModel& model = *_data[static_cast<std::size_t>(index)];
        if (const Object* row = List().RowAt(index)) model.nonExpandedSize = row->Get<Rect>()->Height();
        model.expanded = true;
    }
    List().RefreshVisible();  // gives the row that opens its buttons
    // A row that closes loses its buttons later, when it is closed.
    if (closesOther) _data[static_cast<std::size_t>(openBefore)]->expanded = false;
    if (!expanded) _data[static_cast<std::size_t>(index)]->expanded = false;
    const auto resize = [this](int at, float openPart) {
        const ItemDataBaseModel& model = *_data[static_cast<std::size_t>(at)];
        List().RequestSize(at, model.nonExpandedSize * (1 + (expandableItemExpandFactor - 1) * openPart));
    };
    Tween::Count(0, Steps, ExpandSeconds, [=](std::int64_t step) {
        const float part = static_cast<float>(step) / Steps;
        resize(index, expanded ? part : 1 - part);
        if (closesOther) resize(openBefore, 1 - part);
    }).OnComplete([this] {
          List().RefreshVisible();
      }).SetTarget(this);
}

// Called before rows come or go: Expand moves a row by its index, which then changes.
void UIListScroller::CloseAtOnce() {
    Expand(_openRow, false);
    Tween::KillAll(this, Tween::ToTheEnd);
}

}  // namespace vexa
