"""Finds prime numbers as Eratosthenes did: cross out the multiples of each one."""


def primes_up_to(limit):
    is_prime = [True] * (limit + 1)
    is_prime[0:2] = [False, False]
    for number in range(2, int(limit ** 0.5) + 1):
        if is_prime[number]:
            for multiple in range(number * number, limit + 1, number):
                is_prime[multiple] = False
    return [number for number in range(limit + 1) if is_prime[number]]


def twins(primes):
    """Primes that differ by two, such as 11 and 13."""
    return [(one, other) for one, other in zip(primes, primes[1:]) if other - one == 2]


if __name__ == "__main__":
    found = primes_up_to(100)
    print("Prime numbers:", *found)
    print("Twins:", *twins(found))
    # Your turn: how many primes have two digits that are prime themselves?
