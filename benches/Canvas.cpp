/*
 * Measures a busy menu page in two ways: the time of a whole drawn frame, and the time of the
 * game's own work alone. Both measurements build the same page with OpenMenuPage, let it run for
 * 120 frames, take the median of 61 more and then clear the world. MenuPage builds its elements
 * once in OnCreated and keeps pointers to those that OnFrame changes. The clock is driven by hand,
 * so the movement follows the frames that have passed and not the speed of the machine.
 */
#include "engine/ui/Canvas.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "engine/graphics/DriverPause.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

namespace {

// A page full of cards, as the garage or the store shows them: 300 elements. Some numbers count up, the headline moves
// to and fro, and one card moves up and down.
class MenuPage : public Component {
public:
    static constexpr int Columns = 7, Rows = 4;
    // An index into _cards, counted from 0. It must stay below Columns * Rows, because OnFrame
    // uses it without a check.
    static constexpr std::size_t MovingCard = 9;

    void OnCreated() override {
        auto& background = Add<Image>(Owner(), Anchor::Fill, {}, {});
        background.Tint = Color::Hex("#4B3A78");
        background.BottomTint = Color::Hex("#140E25");
        for (int i = 0; i < Columns * Rows; ++i) AddCard(i);
        _headline = &Write(Owner(), Anchor::Top, {0, -14}, {700, 40}, "Twelve tracks, six rivals, one evening", 28);
    }

    void OnFrame() override {
        const float time = static_cast<float>(Time::Now());
        _headline->GetRect().Position.X = 300 * std::sin(time);
        // Starts from the stored rest position each time, so that the offsets don't add up: the
        // card stays within 6 units of -224.
        _cards[MovingCard]->GetRect().Position.Y = _restY + 6 * std::sin(time * 5);
        // Only the first six amounts change. A frame of 1/60 s adds about 10 to each, so their
        // texts differ from one frame to the next.
        for (std::size_t i = 0; i < 6; ++i)
            _amounts[i]->Value = std::to_string(static_cast<int>(1000 + time * 600) + static_cast<int>(i) * 77);
    }

private:
    template <class T>
    T& Add(Object& parent, Anchor anchor, Vector2 position, Vector2 size) {
        Object& object = Object::Create("Element", &parent);
        auto& rect = object.Add<Rect>();
        rect.Anchor = anchor;
        rect.Position = position;
        rect.Size = size;
        return object.Add<T>();
    }
    Image& Show(Object& parent, Anchor anchor, Vector2 position, Vector2 size, const char* sprite) {
        auto& image = Add<Image>(parent, anchor, position, size);
        image.Sprite = sprite;
        return image;
    }
    Text& Write(Object& parent, Anchor anchor, Vector2 position, Vector2 size, std::string value, float fontSize) {
        auto& text = Add<Text>(parent, anchor, position, size);
        text.Value = std::move(value);
        text.FontSize = fontSize;
        return text;
    }

    void AddCard(int index) {
        const Vector2 cell{static_cast<float>(index % Columns), static_cast<float>(index / Columns)};
        // Rows go downwards, so Y falls. Index 9 is column 2 of row 1, which gives {374, -224}.
        // Steps of 179 and 164 leave gaps of 7 and 8 between cards of 172 by 156.
        const Vector2 corner = Vector2{16, -60} + cell * Vector2{179, -164};
        Image& card = Show(Owner(), Anchor::TopLeft, corner, {172, 156}, "panel-light");
        Object& object = card.Owner();
        Show(object, Anchor::TopLeft, {10, -10}, {40, 40}, index % 2 ? "coin" : "gem");
        Text& title = Write(object, Anchor::TopLeft, {56, -10}, {106, 22}, "Card " + std::to_string(index + 1), 17);
        title.Tint = Color::Hex("#2A2048");
        Text& amount = Write(object, Anchor::TopLeft, {56, -32}, {106, 20}, std::to_string(index * 1370 + 25), 16);
        amount.Tint = Color::Hex("#7D6E96");
        Show(object, Anchor::Top, {0, -60}, {150, 22}, "bar-track");
        // The bar grows with the index, from 30 to 111 for the last card, and so stays inside the
        // track of 150.
        Show(object, Anchor::TopLeft, {14, -63}, {static_cast<float>(30 + index * 3), 16}, "bar-blue");
        Write(object, Anchor::Top, {0, -60}, {150, 22}, std::to_string(index) + "/28", 13).OutlineWidth = 1;
        Image& button = Show(object, Anchor::Bottom, {0, 10}, {150, 48}, index % 3 ? "button-green" : "button-blue");
        button.Owner().Add<Button>();
        Write(button.Owner(), Anchor::Fill, {0, 3}, {}, "Upgrade", 18).Bold = true;
        Write(Show(object, Anchor::TopRight, {6, 6}, {30, 30}, "badge").Owner(), Anchor::Fill, {}, {},
              std::to_string(index % 9 + 1), 15);
        _cards.push_back(&card);
        _amounts.push_back(&amount);
        // True only once, for the card that has just become _cards[MovingCard].
        if (_cards.size() == MovingCard + 1) _restY = card.GetRect().Position.Y;
    }

    std::vector<Image*> _cards;
    std::vector<Text*> _amounts;
    Text* _headline = nullptr;
    float _restY = 0;  // where the moving card would rest
};

// Leaves the page in the world, so the caller has to clear it after measuring.
void OpenMenuPage() {
    OpenUnseenWindow();
    Time::DriveByHand(0);
    World::Instance().Clear();
    Object& canvas = Object::Create("Menu");
    canvas.Add<Canvas>();
    canvas.Add<MenuPage>();
    // The first frames take longer, because letters and shapes are drawn for the first time.
    for (int i = 0; i < 120; ++i) World::Instance().Frame(1 / 60.0f);
    Renderer::Finish();
}

// How many milliseconds a frame takes until it is drawn.
double MenuFrame() {
    OpenMenuPage();
    const double time = MedianOf(61, DrawFrame);
    World::Instance().Clear();
    return time;
}

// How many milliseconds of a frame are the game's own work, without the graphics driver.
double MenuCpu() {
    OpenMenuPage();
    double time = 0;
    {
        // Lives only in this block, so it is gone before the world is cleared.
        const DriverPause pause;
        // SecondsOf gives seconds, hence the 1000. DrawFrame, which MenuFrame uses, already
        // returns milliseconds.
        time = MedianOf(61, [] { return 1000 * SecondsOf([] { World::Instance().Frame(1 / 60.0f); }); });
    }
    World::Instance().Clear();
    return time;
}

const Bench frameTime("menu-frame-ms", "ms", "<8", MenuFrame);
const Bench cpuTime("menu-cpu-ms", "ms", "<0.5", MenuCpu);

}  // namespace

}  // namespace vexa
