/*
 * Tests templates in two ways: CheckTemplate reads their JSON without making anything, and
 * Instantiate really makes them while a log listener turns complaints into failures. What was made
 * is then searched for animators whose states, paths or properties lead nowhere. The last test
 * feeds CheckTemplate misspelt names and compares its messages word for word.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/LogFile.h"
#include "engine/scene/Template.h"
#include "engine/scene/TemplateCheck.h"
#include "engine/ui/motion/Animator.h"

namespace engine {
namespace {

TEST(Templates, NameOnlyWhatExists) {
    for (const char* folder : {"scenes", "popups", "widgets", "items", "trackeditor", "vehicles"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::Content() / folder)) {
            if (entry.path().extension() != ".json") continue;
            // Gives the form in which an include names a template: popups/frame.json becomes
            // popups/frame.
            const std::filesystem::path file = entry.path().lexically_relative(Files::Content()).replace_extension();
            const Json json = Files::ReadJson(entry.path());
            if (!json.Has("components") && !json.Has("include") && !json.Has("children")) continue;  // a record
            for (const std::string& problem : CheckTemplate(json, file.string())) ADD_FAILURE() << problem;
        }
}

// Collects each state name that an animator can move to, from First, Next and both kinds of On,
// and looks them up among its states at the end. An empty name means no state and passes. Each
// track must also find its object, starting from the animator's owner, and bind its property
// there.
static void CheckMovements(Object& made) {
    // Without InactiveToo the search could miss these animators, since the templates hang below an
    // object that is switched off.
    for (const Animator* animator : made.GetAllInChildren<Animator>(InactiveToo)) {
        std::vector<std::string> named{animator->First};
        const auto note = [&](const auto& triggers) {
            for (const auto& [trigger, state] : triggers) named.push_back(state);
        };
        note(animator->On);
        for (const auto& [name, state] : animator->States) {
            named.push_back(state.Next);
            note(state.On);
            for (const AnimationTrack& track : state.Tracks) {
                Object* const target = animator->Owner().Find(track.Path);
                EXPECT_TRUE(target && PropertyPath().Bind(*target, track.Property))
                    << animator->Name() << ", " << name << ": \"" << track.Path << "\", " << track.Property;
            }
        }
        for (const std::string& name : named)
            EXPECT_TRUE(name.empty() || animator->States.contains(name)) << animator->Name() << ": " << name;
    }
}

// The templates are made below an object that is switched off, so that no component begins its work.
TEST(Templates, AreMadeWithoutAComplaint) {
    Object& off = Object::Create("Off");
    off.SetActive(false);
    std::FILE* const nowhere = std::fopen("/dev/null", "w");  // complaints are shown as failures instead
    // The former log file is kept and set back before nowhere is closed, or later lines would go
    // to a closed file.
    std::FILE* const log = SetLogFile(nowhere);
    for (const char* folder : {"scenes", "popups", "widgets", "items", "trackeditor", "vehicles"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Files::Content() / folder)) {
            if (entry.path().extension() != ".json") continue;
            const std::string name = entry.path().lexically_relative(Files::Content()).replace_extension();
            const LogListener before = SetLogListener([](LogLevel level, std::string_view text) {
                // A path that starts with // leads to the page around the template, which isn't there.
                const bool isAboutThePage = text.find("\"//") != text.npos;
                // Information may be logged freely; any other level fails the test, unless the
                // text is about such a path.
                if (level != LogLevel::Info && !isAboutThePage) ADD_FAILURE() << text;
            });
            SCOPED_TRACE(name);
            // When nothing was made there is nothing to check. Otherwise the object is destroyed
            // at once, while the listener still hears complaints about its removal.
            if (Object* made = Instantiate(name, &off)) {
                CheckMovements(*made);
                made->DestroyNow();
            }
            SetLogListener(before);
        }
    off.DestroyNow();
    SetLogFile(log);
    std::fclose(nowhere);
}

TEST(Templates, SuggestTheNearestNameForAWrongOne) {
    // Each slip is paired with the end of its expected message. The last one expects no suggestion
    // at all.
    const std::pair<const char*, const char*> slips[] = {
        {R"({"include": "popups/fraem"})",
         "include: there is no content/popups/fraem.json; the nearest is \"popups/frame\""},
        {R"({"postion": [0, 0, 0]})", "no object has a \"postion\"; the nearest is \"position\""},
        {R"({"components": {"Imaeg": {}}})", "no component is called \"Imaeg\"; the nearest is \"Image\""},
        {R"({"components": {"Image": {"Sprit": "coin"}}})", "Image has no \"Sprit\"; the nearest is \"Sprite\""},
        {R"({"components": {"VerticalLayout": {"Padding": {"Botom": 8}}}})",
         "VerticalLayout.Padding has no \"Botom\"; the nearest is \"Bottom\""},
        {R"({"components": {"OrvelButton": {"Calls": ["OpensPage.Opne"]}}})",
         "no RegisterCall names \"OpensPage.Opne\"; the nearest is \"OpensPage.Open\""},
        {R"({"components": {"OrvelButton": {"Calls": ["Lighthouse.Explain"]}}})",
         "no RegisterCall names \"Lighthouse.Explain\""},
    };
    for (const auto& [slip, message] : slips) {
        const std::string json =
            std::string(R"({"name": "Page", "children": [{"name": "Box", "override": {"Lid": )") + slip + "}}]}";
        EXPECT_EQ(CheckTemplate(ParseJson(json).Value, "popups/slip"),
                  Problems{"popups/slip.json:1: Page/Box/Lid: " + std::string(message)});
    }
}

}  // namespace
}  // namespace engine
