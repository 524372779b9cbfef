/* DocumentLock, step by step as in DocumentLock.cpp, under threads that use it like the program:

     readers   recall a position: read the document, and under that hold take the simulation's state
     writers   edit, and may go on reading when they are done
     the tick  holds the state and only tries for the document

   Each may stop at any time, so that a thread that sleeps on is noticed.

   Check it with ./check-lock-model. It explores every interleaving and reports a deadlock as an
   invalid end state. */

#define READERS 2
#define WRITERS 2
#define THREADS 5
#define SLOTS 1 /* fewer than readers, so that they also wait for one */

bool mutex, stateLock;
byte readers, waitingWriters, sleepers;
bool asleep[THREADS];

byte reading, writing; /* threads that believe to hold the document */

inline Lock(lock) { atomic { !lock -> lock = true } }
inline Unlock(lock) { lock = false }

inline Wait() { /* a condition variable: lets go of the mutex and falls asleep at once */
    sleepers++;
    atomic { asleep[_pid] = true; mutex = false };
    !asleep[_pid];
    Lock(mutex);
    sleepers--
}
inline NotifyAll() {
    if
    :: sleepers > 0 -> atomic { asleep[0] = false; asleep[1] = false; asleep[2] = false;
                                asleep[3] = false; asleep[4] = false }
    :: else
    fi
}

inline AcquireRead() {
    Lock(mutex);
    do
    :: waitingWriters == 0 && readers < SLOTS -> break
    :: else -> Wait()
    od;
    readers++;
    Unlock(mutex);
    reading++;
    assert(writing == 0)
}
inline ReleaseRead() {
    reading--;
    Lock(mutex);
    readers--;
    NotifyAll();
    Unlock(mutex)
}

inline EnterWrite() {
    writing++;
    assert(writing == 1 && reading == 0)
}
inline AcquireWrite() {
    atomic { locked = !mutex; mutex = true };
    if
    :: locked && readers == 0
    :: else ->
        waitingWriters++;
        if
        :: !locked -> Lock(mutex)
        :: else
        fi;
        do
        :: readers == 0 -> break
        :: else -> Wait()
        od;
        waitingWriters--
    fi;
    EnterWrite()
}
inline ReleaseWrite(goesOnReading) {
    writing--;
    if
    :: goesOnReading -> readers++; reading++
    :: else
    fi;
    NotifyAll();
    Unlock(mutex)
}

active [READERS] proctype Reader() {
    do
    :: AcquireRead();
       Lock(stateLock);
       Unlock(stateLock);
       ReleaseRead()
    :: break
    od
}

active [WRITERS] proctype Writer() {
    bool locked;
    do
    :: AcquireWrite();
       if
       :: ReleaseWrite(false)
       :: ReleaseWrite(true); ReleaseRead()
       fi
    :: break
    od
}

active proctype Tick() {
    bool locked;
    do
    :: Lock(stateLock);
       atomic { locked = !mutex; mutex = true };
       if
       :: locked && readers == 0 -> EnterWrite(); ReleaseWrite(false)
       :: locked && readers > 0 -> Unlock(mutex)
       :: !locked
       fi;
       Unlock(stateLock)
    :: break
    od
}
