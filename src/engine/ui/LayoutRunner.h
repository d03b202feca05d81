#pragma once

#include <cstddef>
#include <vector>

namespace engine {

class AspectFitter;
class Graphic;
class LayoutElement;
class LayoutGroup;
class Object;
class Rect;

// Keeps the layout groups of a canvas up to date: an outermost group is arranged again when anything that its layout
// depends on has changed.
class LayoutRunner {
public:
    void Collect(Object& root);
    // Returns how many groups were arranged.
    int Run();

private:
    struct Part {
        Rect* Place;
        Graphic* Content;
        LayoutGroup* Group;
        LayoutElement* Element;
    };
    // An outermost group, or an object with an AspectFitter.
    struct Root {
        Rect* Place;
        AspectFitter* Aspect;             // null for a group
        std::size_t FirstPart, PartsEnd;  // of the group, in _parts
        std::size_t Key = 0;              // changes with all that the layout depends on
    };
    void AddParts(Object& object);
    std::size_t KeyOf(const Root& root) const;

    std::vector<Root> _roots, _rootsBefore;  // found by this Collect and by the one before
    std::vector<Part> _parts;
};

}  // namespace engine
