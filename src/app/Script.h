#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "app/Proofreader.h"
#include "core/UseEngine.h"

namespace vexa {

// Plays the game from a text file with one command in each line; a '#' begins a comment.
//
// A command that waits for something fails when its limit is over. The limit counts game time, which can run much
// faster than the clock. Game time stands still while the game's own server works on an answer. It doesn't stand still
// for a server that `--connect` names, nor for another player: a line that waits for one of these two needs a high
// limit, such as 99999.
//
//     wait 1.5                 seconds of game time, which also passes while a race is paused
//     until Popup/Accept 20    until that object is seen; fails after 20 seconds, or after 10 without a number
//     gone Popup 5             until it isn't seen any more
//     scene MenuScene 20       until that scene is open
//     tap Popup/Accept         the middle of a UI object, by its name or the end of its path; fails if it is covered
//     tap Person/Name=Ada      of all objects Person/Name, the one that shows the text "Ada"
//     tap 640 360              a place on a 1280 x 720 picture, from the lower left
//     maybe "Next Race"        tap it if it's seen and not covered, go on if not
//     each "Garage Page/Cards" tap what lies in that list now, one after another, with Escape after each
//     drag 900 300 300 300 0.4 a finger from one place to another in 0.4 seconds
//     drag 9 3 3 3 1 held.png  the same, with a picture before the finger lifts
//     wheel 640 360 -3         turn the mouse wheel at that place by 3 steps; below 0 it turns towards the user
//     press Escape             a key, let go at once
//     hold Left 0.8            a key, for 0.8 seconds
//     down Left                a key that stays held until "up Left"
//     drive Finish 120         keep the player's car on the road until that object is seen
//     drive 2                  keep it on the road for 2 seconds
//     drive 2 beginner         drive like a beginner. Instead of "beginner", the line may say "booster", "expert",
//                              "explorer", or "nobody" for a driver who touches no key
//     drive Finish 120 expert  drive like an expert until that object is seen
//     place FILE               add the player's place in the last race to a file; after the last race of a cup, also
//                              add his place in the cup
//     record FILE              write down how this game sees an online race, to compare it with others' files
//     type Ada                 type the text "Ada"
//     tell FILE                make an empty file; the script of another player can wait for it by `hear`
//     hear FILE 60             until that file is there; fails after 60 seconds of the real clock
//     away 3                   minimise the window for 3 seconds
//     resize 800 600           the window, in pixels
//     picture menu.png
//     timed FILE               from here on every frame is drawn; the file gets the longest frame of each line, in ms
//     quit                     end the script here: the lines below aren't played
//
// Without `timed`, only the frames of pictures are drawn. A name with spaces stands in quotes. A command that fails
// ends the program with exit code 1 and names its line.
class Script : public Component {
public:
    // Null, after a message, when the file can't be read or a line isn't understood.
    static Script* Play(const std::filesystem::path& file);

    Ref<Proofreader> Reader;      // if set, reads what stands on the screen before each tap and key
    std::function<void()> AtEnd;  // called at the script's end; ends the program, unless it is changed

    bool HasFailed() const { return _failed; }

    void OnFrame() override;

private:
    struct Line {
        int Number = 0;  // in the file, from 1
        std::string Verb;
        std::vector<std::string> Words;  // after the verb
        Routine (Script::*Do)(Line line) = nullptr;
    };
    struct Command {
        std::string_view Verb;
        std::size_t Least, Most;  // the number of words after the verb
        Routine (Script::*Do)(Line line);
    };
    static const Command Commands[];

    // Empty, after a message, when the file can't be read or a line isn't understood.
    static std::optional<std::vector<Line>> ReadLines(const std::filesystem::path& file);
    Routine Run();
    Routine Wait(Line line);
    Routine AwaitSeen(Line line);
    Routine AwaitGone(Line line);
    Routine AwaitScene(Line line);
    Routine Tap(Line line);
    Routine TapObject(Line line);
    Routine TapIfSeen(Line line);
    Routine TapEach(Line line);
    Routine Drag(Line line);
    Routine TurnWheel(Line line);
    Routine UseKey(Line line);
    Routine Drive(Line line);
    Routine NotePlace(Line line);
    Routine Record(Line line);
    Routine Type(Line line);
    Routine Tell(Line line);
    Routine Hear(Line line);
    Routine GoAway(Line line);
    Routine Resize(Line line);
    Routine TakePicture(Line line);
    Routine StartTiming(Line line);
    Routine Quit(Line line);
    Routine Await(Line line, std::function<bool()> condition, float limit);
    void Fail(const Line& line, const std::string& reason);
    bool IsTiming() const { return !_timesFile.empty(); }

    std::string _file;
    std::vector<Line> _lines;
    bool _failed = false;

    // The command `timed` measures the longest frame of each later line.
    std::string _timesFile;  // empty while nothing is timed
    std::string _times;      // what goes into that file
    std::chrono::steady_clock::time_point _lastFrame;
    double _longestFrame = 0;  // milliseconds, since the line began
};

}  // namespace vexa
