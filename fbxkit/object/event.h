#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {

/// Something that an object or a manager announces to its event handlers. The record lives on the sender's
/// stack: handlers must not keep it.
class FbxEventRecord {
public:
    virtual ~FbxEventRecord() = default;
    virtual int GetTypeId() const = 0;
    virtual const char* GetTypeName() const = 0;

    /// The id of an event name: the same one for the life of the process, on all threads.
    static int GetTypeIdForName(std::string_view name);
};

/// Gives an event class its identity. The class names itself:
///
///     class FbxSceneSaved : public FbxEvent<FbxSceneSaved> {
///     public:
///         static constexpr const char* kTypeName = "FbxSceneSaved";
///     };
template <class Event>
class FbxEvent : public FbxEventRecord {
public:
    static int TypeId() {
        static const int id = GetTypeIdForName(Event::kTypeName);
        return id;
    }
    int GetTypeId() const override { return TypeId(); }
    const char* GetTypeName() const override { return Event::kTypeName; }
};

class FbxEventHandler {
public:
    virtual ~FbxEventHandler() = default;
    /// The type of the events that the handler gets.
    virtual int GetEventTypeId() const = 0;
    virtual void Handle(const FbxEventRecord& event) = 0;
};

/// An event handler that calls a function with each event of one class.
template <class Event, class Function>
class FbxEventFunction final : public FbxEventHandler {
public:
    explicit FbxEventFunction(Function function) : function(std::move(function)) {}
    int GetEventTypeId() const override { return Event::TypeId(); }
    void Handle(const FbxEventRecord& event) override { function(static_cast<const Event&>(event)); }

private:
    Function function;
};

/// The handlers bound to one sender, called in the order in which they were bound.
class FbxEventHandlerList {
public:
    void Add(Owned<FbxEventHandler> handler) { handlers.push_back(std::move(handler)); }
    template <class Event, class Function>
    void Add(Function function) {
        Add(MakeOwned<FbxEventFunction<Event, Function>>(std::move(function)));
    }
    bool IsEmpty() const { return handlers.empty(); }
    /// Calls the handlers for this type of event. Handlers that are added during the call get the next event.
    void Send(const FbxEventRecord& event) const;

private:
    Vector<Owned<FbxEventHandler>> handlers;
};

/// Sent by an object after a value of one of its properties was written.
class FbxObjectPropertyChanged final : public FbxEvent<FbxObjectPropertyChanged> {
public:
    static constexpr const char* kTypeName = "FbxObjectPropertyChanged";
    explicit FbxObjectPropertyChanged(FbxPropertyRef property) : property(property) {}
    const FbxPropertyRef property;
};

}  // namespace fbxkit
