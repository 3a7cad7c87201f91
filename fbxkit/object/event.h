#pragma once

#include <string_view>

#include "fbxkit/foundation/allocator.h"
#include "fbxkit/object/property_ref.h"

namespace fbxkit {

/// Something that an object or a manager announces. Events live on the sender's
/// stack while handlers look at them.
class FbxEventRecord {
public:
    virtual ~FbxEventRecord() = default;
    virtual int GetTypeId() const = 0;
    virtual const char* GetTypeName() const = 0;

    /// Every name has one id for the life of the process, on all threads.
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
    /// The one type of events that it gets.
    virtual int GetEventTypeId() const = 0;
    virtual void Handle(const FbxEventRecord& event) = 0;
};

/// Calls a function with each event of a class.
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
    /// A handler may bind further ones; these get the next event.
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
