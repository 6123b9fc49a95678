def run():
    x = 0.5
    y = 0.0
    for i in range(10000000):
        x = x * 1.0000001 + 0.25 / (y + 1.5)
        y = y * 0.5 + x * 0.001
    return x


print("%.15g" % run())
