#include "engine/ui/Canvas.h"

#include <algorithm>
#include <cmath>
#include <iterator>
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
    // The logarithms are blended, not the ratios themselves. So half way between 2 (twice as large) and 0.5 (half as
    // large) lies 1, the designed size.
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
    const int generation = Atlas::Instance().Generation();
    if (Owner().IsActive()) {
        // Noted for later, when the canvas is inactive and fades.
        _seen = now;
        _atlas = generation;
        return 1;
    }
    // An inactive canvas isn't painted any more. It can fade only while the atlas still holds its pictures.
    const bool hasPictures = _atlas == generation;
    const bool wasSeen = _seen >= 0;
    if (FadesFor <= 0 || !wasSeen || !hasPictures) return 0;
    return 1 - Clamp01(static_cast<float>(now - _seen) / FadesFor);
}

// True when the object is `root` or stands anywhere below it in the tree.
static bool IsInTreeOf(const Object& root, const Object& object) {
    const Object* at = &object;
    while (at && at != &root) at = at->Parent();
    return at != nullptr;
}

float Canvas::ShareInSight(const std::vector<Canvas*>& covers) const {
    float share = 1;
    for (Canvas* cover : covers) {
        const bool standsOnCover = IsInTreeOf(cover->Owner(), Owner());
        const bool isBelowCover = SortingOrder < cover->SortingOrder;
        if (standsOnCover || !isBelowCover) continue;
        const auto* group = cover->Owner().Get<CanvasGroup>();
        share *= 1 - cover->Presence() * (group ? Clamp01(group->Alpha) : 1);
    }
    return share;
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
    // The atlas is tidied once for each scene. That takes time, so it waits for the curtain behind which a new scene is
    // drawn ahead.
    const bool isBehindCurtain = DrawAhead::Instance().IsOn();
    const int scene = World::Instance().SceneCount();
    if (isBehindCurtain && scene != Common().TidiedScene) {
        Common().TidiedScene = scene;
        Atlas::Instance().Tidy();
    }
    // An atlas that gets full while the canvases are painted starts anew. Then all of them must be painted again. If
    // the atlas was full of old pictures, the second attempt succeeds. If even that one fills it, the pictures in sight
    // are too large together, and each further attempt makes them smaller.
    for (int attempt = 0; attempt < 9; ++attempt) {
        const bool areTooLarge = attempt >= 2;
        if (areTooLarge) Atlas::Instance().ShrinkPictures();
        const int generation = Atlas::Instance().Generation();
        Common().Counts.Elements = 0;
        for (Canvas* canvas : Active())
            if (canvas->Enabled()) canvas->_tree->Paint();
        const bool hasStartedAnew = Atlas::Instance().Generation() != generation;
        if (!hasStartedAnew) break;
    }
}

void Canvas::DrawAll() {
    if (Atlas::Instance().TakeChanged()) ++Common().Counts.Uploads;
    const auto& shown = Sorted([](Canvas& canvas) { return canvas.Enabled() && canvas.Presence() > 0; });
    std::vector<Canvas*> covers;  // a canvas that stands alone hides those below it
    std::ranges::copy_if(shown, std::back_inserter(covers), &Canvas::StandsAlone);
    for (Canvas* canvas : shown)
        if (const float share = canvas->ShareInSight(covers); share > 0)
            canvas->_tree->Draw(canvas->Presence() * share);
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
