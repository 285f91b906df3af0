#pragma once

namespace GAME {

// Base of all events: plain structs, each with its own number as kNumber. The game adds its events to the engine's.
struct GameEvent {};

class EventHandlerInterface {
public:
    virtual void HandleEvent(const GameEvent& event) = 0;
    virtual const char* GetOwnerClassName() const = 0;  // "" for owners that aren't registered classes
    virtual ~EventHandlerInterface();
};

// Tells listeners what happened: at once, on the game thread, in the order of registration. A handler that unregisters
// meanwhile gets nothing more, and a new one gets the next event. Handlers may change anything in the game, but not end
// it, unload or reset a level, or run a frame: they note the wish, and the host carries it out after `Engine::Update`.
class EventManager {
public:
    static EventManager* Get();

    // Registering twice is harmless. On the worker thread, Register and UnRegister take effect when the job has ended.
    static void Register(int number, EventHandlerInterface* handler);
    // Harmless when it isn't registered, and after the engine is gone.
    static void UnRegister(int number, EventHandlerInterface* handler);

    // The event remains the sender's: handlers must copy what they keep.
    static void Send(const GameEvent& event, int number);
    template <class Event>
    static void Send(const Event& event) {
        Send(event, Event::kNumber);
    }

    // Called by the worker after each job, so that the game thread picks up the handlers that the job registered.
    static void PublishWorkerHandlers();
    // Called by the engine at shutdown: removes every handler that is still registered.
    static void Clear();
};

// Calls a member function of its owner for one kind of event. Make it a member of the owner, so that it unregisters
// when the owner is destroyed.
template <class Owner, class Event>
class EventHandler final : public EventHandlerInterface {
public:
    using Function = void (Owner::*)(const Event&);

    EventHandler(Owner* owner, Function function) : m_owner(owner), m_function(function) {}
    EventHandler(const EventHandler&) = delete;
    EventHandler& operator=(const EventHandler&) = delete;
    ~EventHandler() override { UnRegister(); }

    void Register() {
        m_isRegistered = true;
        EventManager::Register(Event::kNumber, this);
    }
    void UnRegister() {
        if (m_isRegistered) EventManager::UnRegister(Event::kNumber, this);
        m_isRegistered = false;
    }

    void HandleEvent(const GameEvent& event) override { (m_owner->*m_function)(static_cast<const Event&>(event)); }
    const char* GetOwnerClassName() const override {
        if constexpr (requires { Owner::GetStaticClassInfo()->GetName(); })
            return Owner::GetStaticClassInfo()->GetName();
        else
            return "";
    }

private:
    Owner* m_owner;
    Function m_function;
    bool m_isRegistered = false;
};

}  // namespace GAME
