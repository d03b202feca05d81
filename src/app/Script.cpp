#include "app/Script.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <iomanip>
#include <sstream>

#include "debug/KeyDriver.h"
#include "engine/Application.h"
#include "engine/Canvas.h"
#include "engine/Files.h"
#include "engine/Input.h"
#include "engine/Rect.h"
#include "engine/Renderer.h"
#include "engine/Window.h"

namespace vexa {

namespace {

struct Verb {
    const char* Name;
    std::size_t Least, Most;  // words after it
};
constexpr Verb Verbs[] = {{"wait", 1, 1},  {"until", 1, 2},   {"gone", 1, 2},  {"scene", 1, 2}, {"tap", 1, 3},
                          {"drag", 5, 5},  {"press", 1, 1},   {"hold", 2, 2},  {"down", 1, 1},  {"up", 1, 1},
                          {"type", 1, 99}, {"picture", 1, 1}, {"drive", 1, 2}, {"quit", 0, 0}};

float Number(const std::string& text) { return std::strtof(text.c_str(), nullptr); }

// A name, or the end of a path, of an object that is seen now.
Object* FindSeen(std::string_view path) {
    const std::size_t slash = path.rfind('/');
    const std::string_view name = path.substr(slash == std::string_view::npos ? 0 : slash + 1);
    const auto fits = [&](const Object* object) {
        std::string_view rest = path;
        while (object && !rest.empty()) {
            const std::size_t end = rest.rfind('/');
            if (object->Name != rest.substr(end == std::string_view::npos ? 0 : end + 1)) return false;
            rest = rest.substr(0, end == std::string_view::npos ? 0 : end);
            object = object->Parent();
        }
        return rest.empty();
    };
    const auto search = [&](auto& self, const std::vector<Object*>& objects) -> Object* {
        for (Object* object : objects) {
            if (!object->IsActive()) continue;
            if (object->Name == name && fits(object)) return object;
            if (Object* found = self(self, object->Children())) return found;
        }
        return nullptr;
    };
    return search(search, World::Instance().Roots());
}

Vector2 Place(const std::string& x, const std::string& y) {
    const Vector2 size = Window::Size();
    return {Number(x) * size.X / 1280, Number(y) * size.Y / 720};
}

void Send(InputEvent::Kind what, Vector2 position) {
    InputEvent event;
    event.What = what;
    event.Position = position;
    Input::Add(event);
}

void Send(InputEvent::Kind what, Key key) {
    InputEvent event;
    event.What = what;
    event.Key = key;
    Input::Add(event);
}

}  // namespace

Script* Script::Play(const std::filesystem::path& file) {
    const auto text = Files::Read(file);
    if (!text) {
        LogError(file.string() + ": can't be read");
        return nullptr;
    }
    std::vector<Line> lines;
    std::istringstream stream(*text);
    std::string row;
    for (int number = 1; std::getline(stream, row); ++number) {
        std::istringstream words(row.substr(0, row.find('#')));
        Line line{number, {}, {}};
        if (!(words >> line.Verb)) continue;
        for (std::string word; words >> std::quoted(word);) line.Words.push_back(word);
        const auto verb =
            std::find_if(std::begin(Verbs), std::end(Verbs), [&](const Verb& v) { return line.Verb == v.Name; });
        if (verb == std::end(Verbs) || line.Words.size() < verb->Least || line.Words.size() > verb->Most) {
            LogError(file.string() + ": line " + std::to_string(number) + ": not understood: " + row);
            return nullptr;
        }
        lines.push_back(line);
    }
    Object& object = Object::Create("Script");
    object.Persist();
    Script& script = object.Add<Script>();
    script._file = file.string();
    script._lines = std::move(lines);
    script.Start(script.Run());
    return &script;
}

void Script::Fail(const Line& line, const std::string& reason) {
    LogError(_file + ": line " + std::to_string(line.Number) + ": " + line.Verb + ": " + reason);
    _failed = true;
    Application::Quit();
}

Routine Script::Run() {
    for (std::size_t i = 0; i < _lines.size() && !_failed; ++i) co_await Do(_lines[i]);
    if (!_failed) Application::Quit();
}

Routine Script::Await(Line line, std::function<bool()> condition, float limit) {
    const double end = Time::UnscaledNow() + static_cast<double>(limit);
    co_await Until([condition, end] { return condition() || Time::UnscaledNow() > end; });
    if (!condition()) Fail(line, line.Words[0] + " didn't come within " + std::to_string(limit) + " s");
}

Routine Script::Do(Line line) {
    const std::vector<std::string>& words = line.Words;
    const std::string& verb = line.Verb;
    const float limit = words.size() > 1 ? Number(words[1]) : 10;
    if (verb == "wait") {
        co_await RealSeconds(Number(words[0]));
    } else if (verb == "until") {
        co_await Await(line, [name = words[0]] { return FindSeen(name) != nullptr; }, limit);
    } else if (verb == "gone") {
        co_await Await(line, [name = words[0]] { return FindSeen(name) == nullptr; }, limit);
    } else if (verb == "scene") {
        const auto isOpen = [name = words[0]] { return World::Instance().SceneName() == name; };
        co_await Await(line, isOpen, limit);
    } else if (verb == "tap") {
        Vector2 place;
        const bool isPlace = words.size() == 2 && std::isdigit(static_cast<unsigned char>(words[0][0]));
        if (isPlace) {
            place = Place(words[0], words[1]);
        } else {
            std::string name = words[0];
            for (std::size_t i = 1; i < words.size(); ++i) name += " " + words[i];
            Object* target = FindSeen(name);
            Rect* rect = target ? target->Get<Rect>() : nullptr;
            if (!rect) {
                Fail(line, name + (target ? " has no place on the screen" : " isn't seen"));
                co_return;
            }
            place = rect->ScreenRectangle().Center();
        }
        Input::AddTap(place);
        co_await NextFrame();
        co_await NextFrame();
    } else if (verb == "drag") {
        const Vector2 from = Place(words[0], words[1]), to = Place(words[2], words[3]);
        const float seconds = std::max(Number(words[4]), 0.01f);
        Send(InputEvent::Kind::Down, from);
        for (float passed = 0; passed < seconds; passed += Time::UnscaledDelta()) {
            Send(InputEvent::Kind::Move, Lerp(from, to, passed / seconds));
            co_await NextFrame();
        }
        Send(InputEvent::Kind::Move, to);
        Send(InputEvent::Kind::Up, to);
        co_await NextFrame();
    } else if (verb == "press" || verb == "hold" || verb == "down" || verb == "up") {
        const Key key = KeyByName(words[0]);
        if (key == Key::None) {
            Fail(line, "no key is called " + words[0]);
            co_return;
        }
        if (verb != "up") Send(InputEvent::Kind::KeyDown, key);
        if (verb == "hold")
            co_await RealSeconds(Number(words[1]));
        else
            co_await NextFrame();
        if (verb != "down") Send(InputEvent::Kind::KeyUp, key);
        co_await NextFrame();
    } else if (verb == "drive") {
        Owner().GetOrAdd<KeyDriver>().SetEnabled(true);
        if (std::isdigit(static_cast<unsigned char>(words[0][0])))
            co_await RealSeconds(Number(words[0]));
        else
            co_await Await(line, [name = words[0]] { return FindSeen(name) != nullptr; }, limit);
        Owner().Get<KeyDriver>()->SetEnabled(false);
    } else if (verb == "type") {
        InputEvent event;
        event.What = InputEvent::Kind::Text;
        for (const std::string& word : words) event.Text += (event.Text.empty() ? "" : " ") + word;
        Input::Add(event);
        co_await NextFrame();
    } else if (verb == "picture") {
        co_await EndOfFrame();
        if (Window::IsOpen() && !Renderer::SavePicture(words[0])) Fail(line, "the picture can't be saved");
    } else if (verb == "quit") {
        Application::Quit();
    }
}

}  // namespace vexa
