#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>
#include <vector>

#include "engine/base/Time.h"
#include "engine/graphics/DrawAhead.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasTree.h"
#include "engine/ui/Rect.h"
#include "engine/ui/Sprite.h"

namespace engine {

static RegisterComponent<Canvas> registered("Canvas");

namespace {

struct Shared {
    std::vector<Canvas*> All;
    Canvas::Counts Counts;
    std::optional<Rectangle> SafeArea;
    int TidiedScene = 0;  // the value of World::SceneCount when the atlas was last tidied
};
Shared& Common() {
    static auto& shared = *new Shared;
    return shared;
}

}  // namespace

Canvas::Canvas() : _tree(std::make_unique<CanvasTree>(*this)) { Common().All.push_back(this); }

Canvas::~Canvas() { std::erase(Common().All, this); }

void Canvas::OnCreated() {
    Rect& root = Owner().GetOrAdd<Rect>();
    if (!IsNested()) root._canvas = this;
    root.Settle();
}

bool Canvas::IsNested() const { return Owner().Parent() && Owner().Parent()->GetInParents<Canvas>(); }

Vector2 Canvas::ScreenSize() { return Window::Size(); }

Rectangle Canvas::SafeArea() {
    const Vector2 size = ScreenSize();
    return Common().SafeArea.value_or(Rectangle{0, 0, size.X, size.Y});
}

void Canvas::SetSafeArea(std::optional<Rectangle> pixels) { Common().SafeArea = pixels; }

float Canvas::PixelScale() const {
    if (IsNested()) return Owner().Parent()->GetInParents<Canvas>()->PixelScale();
    const Vector2 ratio = {ScreenSize().X / ReferenceSize.X, ScreenSize().Y / ReferenceSize.Y};
    if (!Match) return std::min(ratio.X, ratio.Y);
    // Blends the exponents: half way between 2 and 0.5 lies 1.
    return std::exp2(std::lerp(std::log2(ratio.X), std::log2(ratio.Y), Clamp01(*Match)));
}

Vector2 Canvas::UnitSize() const {
    const Vector2 pixels = SafeAreaOnly ? Vector2{SafeArea().Width, SafeArea().Height} : ScreenSize();
    return pixels / PixelScale();
}

void Canvas::PlaceRoot() {
    const Rectangle safe = SafeArea();
    const Vector2 corner = SafeAreaOnly ? Vector2{safe.X, safe.Y} : Vector2{};
    const float scale = PixelScale();
    const Vector2 pivot = corner + Owner().Get<Rect>()->PivotPoint() * UnitSize() * scale;
    Owner().SetLocalScale({scale, scale, scale});
    Owner().SetPosition({pivot.X, pivot.Y, 0});
}

// The canvases that `belongs` accepts, in drawing order. The next call overwrites the list.
static const std::vector<Canvas*>& Sorted(auto belongs) {
    static std::vector<Canvas*> sorted;
    sorted.clear();
    for (Canvas* canvas : Common().All) {
        if (!belongs(*canvas)) continue;
        const auto above = std::find_if(sorted.begin(), sorted.end(), [canvas](const Canvas* other) {
            return other->SortingOrder > canvas->SortingOrder;
        });
        sorted.insert(above, canvas);
    }
    return sorted;
}

static const std::vector<Canvas*>& Active() {
    return Sorted([](const Canvas& canvas) { return canvas.Owner().IsActive(); });
}

float Canvas::Presence() {
    const double now = Time::UnscaledNow();
    if (Owner().IsActive()) {
        _seen = now;
        _atlas = Atlas::Instance().Generation();
        return 1;
    }
    const bool hasPictures = _atlas == Atlas::Instance().Generation();  // the atlas still holds what was painted
    if (FadesFor <= 0 || _seen < 0 || !hasPictures) return 0;
    return 1 - Clamp01(static_cast<float>(now - _seen) / FadesFor);
}

float Canvas::LeftInSight(const std::vector<Canvas*>& covers) const {
    float left = 1;
    for (Canvas* cover : covers) {
        const Object* at = &Owner();
        while (at && at != &cover->Owner()) at = at->Parent();
        const bool standsOnCover = at != nullptr;
        if (standsOnCover || cover->SortingOrder <= SortingOrder) continue;
        const auto* group = cover->Owner().Get<CanvasGroup>();
        left *= 1 - cover->Presence() * (group ? Clamp01(group->Alpha) : 1);
    }
    return left;
}

void Canvas::LayOutNow() {
    for (Canvas* canvas : Active()) canvas->_tree->LayOut();
}

void Canvas::PrepareAll() {
    if (Window::IsOpen())
        PaintAll();
    else
        LayOutNow();
}

void Canvas::PaintAll() {
    Common().Counts = {};
    Sprite::AllowNext();  // some pictures are made by code, which takes long: one in each frame
    LayOutNow();
    // Tidying takes time, so it is done only while a curtain hides the picture.
    const bool isHidden = DrawAhead::Instance().IsOn();
    const int scene = World::Instance().SceneCount();
    if (isHidden && std::exchange(Common().TidiedScene, scene) != scene) Atlas::Instance().Tidy();
    // When the atlas starts anew, what was painted before must be painted again. One more time is enough if old
    // pictures had filled the atlas; if not, the pictures must become smaller.
    for (int attempt = 0; attempt < 9; ++attempt) {
        if (attempt > 1) Atlas::Instance().ShrinkPictures();
        const int generation = Atlas::Instance().Generation();
        Common().Counts.Elements = 0;
        for (Canvas* canvas : Active())
            if (canvas->Enabled()) canvas->_tree->Paint();
        if (generation == Atlas::Instance().Generation()) break;
    }
}

void Canvas::DrawAll() {
    if (Atlas::Instance().TakeChanged()) ++Common().Counts.Uploads;
    const auto& shown = Sorted([](Canvas& canvas) { return canvas.Enabled() && canvas.Presence() > 0; });
    std::vector<Canvas*> covers;
    std::ranges::copy_if(shown, std::back_inserter(covers), &Canvas::StandsAlone);
    for (Canvas* canvas : shown)
        if (const float left = canvas->LeftInSight(covers); left > 0) canvas->_tree->Draw(canvas->Presence() * left);
}

// Not in CanvasTree.cpp, as it needs the list of canvases.
std::vector<SeenElement> CanvasTree::ListSeen() {
    Canvas::LayOutNow();
    std::vector<SeenElement> seen;
    for (Canvas* canvas : Active())
        if (canvas->Enabled()) canvas->_tree->AddSeen(seen);
    return seen;
}

std::vector<SeenElement> ListSeen() { return CanvasTree::ListSeen(); }

const Canvas::Counts& Canvas::LastFrame() { return Common().Counts; }
Canvas::Counts& Canvas::Counting() { return Common().Counts; }

Graphic* Canvas::HitTest(Vector2 pixels) {
    Canvas::LayOutNow();
    const std::vector<Canvas*> canvases = Active();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        if ((*canvas)->Enabled())
            if (Graphic* hit = (*canvas)->_tree->Hit(pixels)) return hit;
    return nullptr;
}

}  // namespace engine
