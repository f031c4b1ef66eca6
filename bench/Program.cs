Console.WriteLine("no budgets yet");
