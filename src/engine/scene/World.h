#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

namespace engine {

// All loaded objects, and the order in which a frame happens. One process has one world.
class World {
public:
    static World& Instance();

    // All that happens in a frame, from the player's input to the picture: engine/Frame.cpp.
    void Frame(float deltaTime);

    // Scenes. A scene is a template in content/scenes; loading one destroys all objects that don't persist.
    // The load happens at the end of the frame; `loaded` runs as soon as the new objects are there.
    void LoadScene(std::string name, std::function<void()> loaded = {});
    bool IsLoading() const { return !_nextScene.empty(); }
    const std::string& SceneName() const { return _sceneName; }
    // How many scenes were loaded so far. A manager that outlives scenes sees by this number when another scene has
    // come.
    int SceneCount() const { return _sceneCount; }

    const std::vector<Object*>& Roots() const { return _roots; }
    // The first active component of that type, in the order of the tree; null when there is none.
    template <class T>
    T* FindFirst(bool inactiveToo = false) const {
        for (Object* root : _roots)
            if (T* found = root->GetInChildren<T>(inactiveToo)) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> FindAll(bool inactiveToo = false) const {
        std::vector<T*> all;
        for (Object* root : _roots)
            for (T* found : root->GetAllInChildren<T>(inactiveToo)) all.push_back(found);
        return all;
    }

    void SetPaused(bool paused);    // the application went to the background or came back
    void SetFocused(bool focused);  // the window has got the keyboard or lost it
    // Destroys everything, persistent objects too; for the end of the program and between tests.
    void Clear();

private:
    friend class Object;
    friend class Component;
    friend class CreationBatch;

    // The components that have a certain hook, such as OnFrame.
    struct HookList {
        std::vector<Component*> Components;  // null where one was destroyed
        bool HasHoles = false;               // true when some are null
    };
    void Register(Component& component);
    void Unregister(Component& component);
    void Call(HookList& list, const std::function<void(Component&)>& hook);
    void StartNew();  // calls OnStart of the components in _new
    void OpenNextScene();
    // Object::Destroy only marks an object. At the end of the frame, DestroyMarked buries all marked objects.
    void DestroyMarked();
    // Ends the object's components, and takes the object out of the world at once. Its memory stays: EmptyGraveyard
    // frees it, as the last thing in the frame.
    void Bury(Object& object);
    void EndTree(Object& object);  // ends the components of the object and of all objects below it
    void EmptyGraveyard();

    std::vector<Object*> _roots;
    std::vector<Ref<Object>> _marked;  // to be buried at the end of the frame
    std::vector<Object*> _graveyard;   // buried in this frame; their own code may still be running
    HookList _receive, _fixedStep, _frame, _lateFrame, _paused, _focused;
    std::vector<Ref<Component>> _new;  // components that still wait for OnStart
    std::string _sceneName;
    std::string _nextScene;
    int _sceneCount = 0;
    std::function<void()> _loaded;                // called as soon as the next scene is there
    std::vector<Component*> _waitingForCreation;  // get OnCreated when the last CreationBatch ends
    int _batches = 0;                             // how many CreationBatches live
};

// While a CreationBatch lives, new components don't get OnCreated yet: it comes when the whole tree is built.
class CreationBatch {
public:
    CreationBatch();
    ~CreationBatch();
};

}  // namespace engine
